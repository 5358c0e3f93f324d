// Un papel que termina se califica sin que nadie lo pida. De la auditoría en pantalla lo pide la página,
// con su burbuja; de las demás, cada minuto, la vuelta de la fila. Aquí también se regresa lo que se
// cortó de golpe y se avisa de lo que terminó, esté a la vista o no.
import { join } from 'node:path';
import type { SesionesDeLaApp } from '../../../asistente/sesiones/principal/crear.ts';
import type { Encargos } from '../../../asistente/sesiones/principal/registro/encargos.ts';
import { Falta, puerta, Roto, SinCarpeta } from '../../../cimientos/carpetas/principal/puerta.ts';
import { seTrabaja } from '../../../cimientos/nucleo/comun/altas.ts';
import { esRegistro, textos } from '../../../cimientos/nucleo/comun/formas.ts';
import type { Alta } from '../../../cimientos/nucleo/comun/registros.ts';
import { abiertosDe, enElAno } from '../../../cimientos/nucleo/principal/ano.ts';
import type { Base } from '../../../cimientos/nucleo/principal/base.ts';
import type { Papel } from '../../../cimientos/panel/comun/avance.ts';
import { losApruebaOtro } from '../../../cimientos/panel/comun/en_equipo.ts';
import { avanceDe } from '../../../cimientos/panel/principal/avance.ts';
import { deMemoria } from '../../../cimientos/panel/principal/fuentes.ts';
import type { Sigue } from '../../../cimientos/panel/principal/vuelta.ts';
import { preguntar } from '../../../cimientos/programas/principal/preguntar.ts';
import type { Respuestas } from '../../../cimientos/puente/comun/tabla.ts';
import {
  carpetaDe,
  comoTrabajo,
  partesDe,
  type Trabajo,
} from '../../../cimientos/puente/comun/trabajo.ts';
import { cortadas, detenidas, notaDeCorte, SE_DETUVO, SOLA_NO } from '../comun/cortada.ts';
import { cambios, noticia, type Visto } from '../comun/noticia.ts';
import { LO_PIDIO, mensajeCalificar, porPedir } from '../comun/pedir.ts';
import type { calificacion } from '../comun/puente.ts';
import { crearPedidas } from './pedidas.ts';

/** Desde aquí ya no se pide sola. */
const CORTES = 2;
const ID = /^(?!\.+$)[\w.-]{1,160}$/;

type Piezas = Pick<Base, 'abierta' | 'datos' | 'linux' | 'notificar' | 'programa' | 'registro'> & {
  asistentes: Pick<SesionesDeLaApp['asistentes'], 'de'>;
  /** Lo que los asistentes todavía no acaban. */
  encargos: Pick<Encargos, 'anotar' | 'olvidar' | 'quedo' | 'toca'>;
  decirle: SesionesDeLaApp['decirle'];
  trabaja: (trabajo: string) => boolean;
  quedoAMedias: (trabajo: string) => boolean;
  /** La persona detuvo lo último que hacía. */
  seDetuvo: (trabajo: string) => boolean;
  /** La cuenta de Claude llegó a la reserva de su límite. */
  frena: () => boolean;
  /** La persona de esta compu, en su despacho, sólo los hace. */
  hacePapeles: () => boolean;
  ahora?: () => number;
};

/** Cuántas veces seguidas se cortó; null si esa corrida no es de esta compu. */
async function cortesDe(trabajo: string, id: string): Promise<number | 'dañada' | null> {
  const estado = join(trabajo, '_control', 'corridas', id, 'estado.json');
  try {
    const corrida = await puerta.exigirJson(estado);
    return esRegistro(corrida) ? Number(corrida.calificacion_cortes) || 0 : 'dañada';
  } catch (error) {
    if (error instanceof Roto) return 'dañada';
    if (error instanceof Falta && !(error instanceof SinCarpeta)) return null;
    throw error;
  }
}

export function crearCalificacion(piezas: Piezas) {
  const { abierta, asistentes, linux, programa, registro, ahora = Date.now } = piezas;
  let arranque = ahora();
  const pedidas = crearPedidas(piezas.datos);
  const vistos = new Map<Trabajo, readonly Visto[]>();
  /** Si sus papeles los aprueba alguien más que la persona. */
  const deOtros = new Map<Trabajo, boolean>();
  /** Desde cuándo no hace nada el asistente de cada una. */
  const quietos = new Map<string, number>();

  /** La primera vez sólo se recuerda: lo de antes de abrir lo cuenta «Mientras no estabas». */
  function avisar(
    trabajo: Trabajo,
    papeles: readonly Papel[],
    empresa?: string | null,
    como?: { alAbrirla: boolean },
  ): void {
    const antes = vistos.get(trabajo);
    vistos.set(
      trabajo,
      papeles.map(({ rubro, nombre, estado, corrida }) => ({ rubro, nombre, estado, corrida })),
    );
    // Un papel se llama igual cada año: con dos, el aviso dice de cuál es.
    const { carpeta, ejercicio } = partesDe(trabajo);
    const deOtroAno = (otra: Trabajo) => otra !== trabajo && carpetaDe(otra) === carpeta;
    const cual =
      empresa && [...vistos.keys()].some(deOtroAno) ? `${empresa}, ${ejercicio}` : empresa;
    const deOtro = deOtros.get(trabajo) === true;
    const que = antes && noticia(cambios(antes, papeles), cual, { ...como, deOtro });
    if (que) void piezas.notificar(que);
  }

  /** Regresa a «Por calificar» una que se cortó, con lo que pasa después. La que se detuvo espera a la persona. */
  async function regresar(
    trabajo: string,
    ejercicio: string,
    papel: Papel,
    { sinClaude = false, seDetuvo = false },
  ): Promise<void> {
    const id = papel.corrida!;
    const cortes = await cortesDe(trabajo, id);
    // Sin su corrida aquí, la califica otra compu.
    if (cortes === null) return;
    const veces = cortes === 'dañada' || seDetuvo ? 0 : cortes + 1;
    const puedeSeguir = linux.activo();
    const sola = veces > 0 && veces < CORTES && !puedeSeguir;
    const nota = seDetuvo ? SE_DETUVO : notaDeCorte(veces, { sola, puedeSeguir, sinClaude });
    // Antes de que se vea «Por calificar»: la página la pediría sola en ese momento.
    const yaNo = sola ? [] : [SOLA_NO + id];
    await pedidas.cambiar(trabajo, { pone: yaNo });
    const { codigo } = await programa(
      'avance.py',
      [
        'cortada',
        '--rubro',
        String(papel.rubro),
        '--nombre',
        papel.nombre,
        '--corrida',
        id,
        ...(veces ? ['--veces', String(veces)] : []),
        '--nota',
        nota,
        '--ejercicio',
        ejercicio,
      ],
      { cwd: trabajo },
    );
    // No se pudo, o mientras tanto se calificó: se ve en la siguiente vuelta.
    await pedidas.cambiar(trabajo, { quita: codigo === 0 ? [id] : yaNo });
  }

  const encargoDe = (trabajo: string, corrida: string) => `calificar ${trabajo} ${corrida}`;
  /** Las pedidas desde que abrió la aplicación. */
  const deAhora = new Set<string>();

  async function salieron(trabajo: string, corridas: readonly string[]): Promise<void> {
    for (const corrida of corridas) {
      const id = encargoDe(trabajo, corrida);
      deAhora.add(id);
      await piezas.encargos.anotar({ id, trabajo, ejercicio: null });
    }
  }

  /** Las que su asistente dejó sin empezar, porque Claude no le contestó o se cerró la aplicación, se piden otra vez. */
  async function soltarLasQueQuedaron(trabajo: string, papeles: readonly Papel[]): Promise<void> {
    for (const { estado, corrida = '' } of papeles) {
      const id = encargoDe(trabajo, corrida);
      // En Linux, el de antes de abrirla pudo seguir por su cuenta.
      if (linux.activo() && !deAhora.has(id)) continue;
      if (estado === 'calificando' || !(await piezas.encargos.quedo(id))) continue;
      await piezas.encargos.olvidar(id);
      if (estado === 'por_calificar') await pedidas.cambiar(trabajo, { quita: [corrida] });
    }
  }

  /** De la que no se ha visto desde que abrió la aplicación, lo dice su programa. */
  async function saberDeQuienEs(trabajo: Trabajo): Promise<void> {
    if (deOtros.has(trabajo) || !piezas.hacePapeles()) return;
    const { carpeta } = partesDe(trabajo);
    const dicho = await preguntar(programa, ['equipo.py', 'estado', '--json'], carpeta).catch(
      () => null,
    );
    if (dicho) deOtros.set(trabajo, dicho.activo === true);
  }

  async function pedirDetras(trabajo: string, alta: Alta, ejercicio: string): Promise<void> {
    const avance = await avanceDe(trabajo, ejercicio);
    // Mientras se leía, la persona pudo abrirla: ya le toca a la página.
    if (!avance) return;
    const entrada = asistentes.de(trabajo);
    const cerrado = !entrada?.sesion || entrada.cerrando;
    const suya = comoTrabajo(trabajo, ejercicio);
    const antes = vistos.get(suya);
    if (antes && noticia(cambios(antes, avance.papeles))) await saberDeQuienEs(suya);
    avisar(suya, avance.papeles, alta.empresa, { alAbrirla: cerrado });
    if (cerrado || alta.ejemplo || !seTrabaja(avance)) return;
    const faltan = porPedir(avance.papeles, await pedidas.de(trabajo));
    if (faltan.length === 0) return;
    const ids = faltan.map(({ corrida }) => corrida!);
    // Primero el encargo: si algo corta la aplicación aquí, al abrirla se suelta lo que no se alcanzó a pedir.
    await salieron(trabajo, ids);
    await pedidas.cambiar(trabajo, { pone: ids });
    const mensaje = mensajeCalificar(faltan, avance.rubros, { sola: true });
    // Mientras abría, su asistente pudo soltar lo que todavía no atendía.
    if (await piezas.decirle(trabajo, { ...mensaje, nota: LO_PIDIO })) await salieron(trabajo, ids);
    else {
      await pedidas.cambiar(trabajo, { quita: ids });
      for (const id of ids) await piezas.encargos.olvidar(encargoDe(trabajo, id));
    }
  }

  /** `toca`: a su asistente ya se le puede pedir otra vez lo que dejó sin acabar. */
  async function revisar(
    trabajo: string,
    alta: Alta,
    ejercicio: string,
    toca: boolean,
  ): Promise<void> {
    const aMedias = toca && piezas.quedoAMedias(trabajo);
    const entrada = asistentes.de(trabajo);
    // Corregido un reloj que iba adelantado, lo que empieza ahora no es de antes de abrir la aplicación.
    arranque = Math.min(arranque, ahora());
    // Una que se está cerrando todavía puede anotar lo que dijo.
    if (!entrada?.cerrando) {
      const trabaja = piezas.trabaja(trabajo);
      // Al que Claude dejó a medias se le vuelve a pedir.
      if (!entrada || trabaja || piezas.quedoAMedias(trabajo)) quietos.delete(trabajo);
      else if (!quietos.has(trabajo)) quietos.set(trabajo, ahora());
      const quieto = quietos.get(trabajo);
      const asistente = entrada && { desde: entrada.desde, trabaja, aMedias, quieto };
      const como = { asistente, ahora: ahora(), arranque };
      const papeles = (await avanceDe(trabajo, ejercicio))?.papeles ?? [];
      const suyos = papeles.filter(({ corrida }) => ID.test(corrida ?? ''));
      const cortos = cortadas(suyos, como);
      // Al pasar a otra auditoría, la sesión que ya no hacía nada se cierra: no por eso se cortó de golpe.
      const laDetuvo = piezas.seDetuvo(trabajo) && !piezas.quedoAMedias(trabajo);
      for (const papel of cortos) {
        const seDetuvo = laDetuvo && Date.parse(papel.desde!) >= arranque;
        await regresar(trabajo, ejercicio, papel, { sinClaude: aMedias, seDetuvo });
      }
      for (const papel of detenidas(suyos, como))
        if (!cortos.includes(papel)) await regresar(trabajo, ejercicio, papel, { seDetuvo: true });
      if (toca) await soltarLasQueQuedaron(trabajo, papeles);
    }
    const seVe = trabajo === abierta() && ejercicio === (await registro.ejercicioEnVista(trabajo));
    if (!seVe) await pedirDetras(trabajo, alta, ejercicio);
  }

  const respuestas: Respuestas<typeof calificacion> = {
    async anotarCalificar(pedido) {
      const { trabajo, corridas, salieron: sePidieron = true } = pedido ?? {};
      if (!Array.isArray(corridas) || !registro.leerRegistro().recientes.includes(trabajo))
        return false;
      const suyas = textos(corridas).filter(id => ID.test(id));
      if (sePidieron) await salieron(trabajo, suyas);
      if (suyas.length > 0)
        await pedidas.cambiar(trabajo, sePidieron ? { pone: suyas } : { quita: suyas });
      return true;
    },
  };

  return {
    respuestas,
    clave: deMemoria(pedidas.de),
    mudar: pedidas.mudar,
    /** Con cada cambio en los papeles de la que se ve. */
    sigue: ((visor, hubo) => {
      const { trabajo, avance, empresa } = visor;
      deOtros.set(trabajo, losApruebaOtro(visor));
      if (avance && hubo.has('avance')) avisar(trabajo, avance.papeles, empresa);
    }) satisfies Sigue,
    /** Las demás, en cada vuelta de la fila. Lo que falle con una no detiene a las otras. */
    async paso(): Promise<void> {
      for (const { trabajo, alta } of await registro.auditoriasDeLaCompu()) {
        const seCierra = asistentes.de(trabajo)?.cerrando;
        const toca = !seCierra && !piezas.frena() && piezas.encargos.toca(trabajo);
        for (const ejercicio of await abiertosDe(trabajo, alta).catch(() => []))
          await enElAno(trabajo, ejercicio, () => revisar(trabajo, alta, ejercicio, toca)).catch(
            () => {},
          );
      }
    },
  };
}
