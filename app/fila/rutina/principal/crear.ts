// La rutina del día de la auditoría abierta: cada minuto se ve si le toca y, si la semana de Claude
// alcanza, la página le pide la revisión al asistente.
import { join } from 'node:path';
import type { Encargos } from '../../../asistente/sesiones/principal/registro/encargos.ts';
import {
  anoPedido,
  enElQueSeVe,
  enSuAno,
  yaCerro,
} from '../../../cimientos/nucleo/principal/ano.ts';
import type { Base } from '../../../cimientos/nucleo/principal/base.ts';
import { entreCompusPrendido } from '../../../cimientos/nucleo/principal/candados.ts';
import { crearCuaderno } from '../../../cimientos/nucleo/principal/cuaderno.ts';
import { avisar } from '../../../cimientos/nucleo/principal/estado.ts';
import { crearDespierta } from '../../../cimientos/nucleo/principal/reloj.ts';
import { deMemoria } from '../../../cimientos/panel/principal/fuentes.ts';
import type { Respuestas } from '../../../cimientos/puente/comun/tabla.ts';
import { conLaMudada } from '../../../cimientos/puente/comun/trabajo.ts';
import { iso } from '../../../cimientos/texto/comun/fecha.ts';
import { horaDeTexto } from '../../../cimientos/texto/comun/hora.ts';
import type { LimitsRecord } from '../../turnos/comun/registros.ts';
import { renuevaEnEspanol } from '../../turnos/comun/renovacion.ts';
import {
  diaDeLaVuelta,
  normalizar,
  paraPantalla,
  quienConfirma,
  type Rutina,
  siguienteVuelta,
  toca,
  type Vuelta,
} from '../comun/horario.ts';
import { type AvisoDeRutina, rutina as tabla } from '../comun/puente.ts';
import { decidirUso } from '../comun/uso.ts';
import { crearMedida, loQueGasta } from './medida.ts';

const MEDIDAS = 'rutinas.jsonl';
const MEDIA_HORA = 30 * 60_000;
const OTRA_COMPU = 'La revisión de hoy la hace otra compu del despacho: aquí no se repite.';
export const COPIAS_AL_DIA = 'Tus copias de las carpetas sí se ponen al día aquí: copiar no gasta.';

/** De quién es la vuelta en una auditoría que llevan varias compus. */
export interface Reserva {
  /** False: otra ya la tiene o ya la hizo. */
  ok?: boolean;
  /** Primero le toca a otra: hay que esperar hasta `desde`. */
  espera?: boolean;
  desde?: string;
  mensaje?: string;
}

type Piezas = Pick<Base, 'abierta' | 'datos' | 'estado' | 'foto' | 'registro' | 'sistema'> & {
  leerLimites: () => LimitsRecord | null;
  limitesAhora: (edad: number) => Promise<LimitsRecord | null>;
  /** El asistente de esa auditoría está trabajando. */
  trabaja: (trabajo: string) => boolean;
  /** Lo que los asistentes todavía no acaban. */
  encargos: () => Pick<Encargos, 'anotar' | 'olvidar' | 'quedo' | 'toca'>;
  /** La primera copia de la carpeta del cliente todavía no acaba: la revisión la espera. */
  copiaInicialDe: (trabajo: string) => Promise<unknown>;
  /** Entre varias compus, la aparta para ésta; sin equipo, siempre es suya. */
  reservar?: (
    trabajo: string,
    vuelta: { fecha: string; programada: string },
  ) => Promise<Reserva | null>;
  /** Ya se hizo: las demás no la repiten. */
  terminar?: (trabajo: string, fecha: string) => Promise<unknown>;
  ahora?: () => number;
};

export type DelDia = ReturnType<typeof crearRutina>;

export function crearRutina(piezas: Piezas) {
  const { abierta, estado, foto, limitesAhora, ahora = Date.now } = piezas;
  const cuaderno = crearCuaderno(join(piezas.datos, 'rutina.json'), normalizar);
  const leer = (): Promise<Rutina> => cuaderno.leer().catch(() => normalizar(null));
  const medida = crearMedida({ ...piezas, ahora, archivo: MEDIDAS });

  /** La semana de Claude con que se decidió cada vuelta. */
  let leida: { programada: number; cuando: number; semana: LimitsRecord['semana'] | null } | null =
    null;
  let espera: { vuelta: string; hasta: number } | null = null;
  /** La vuelta de cada auditoría, en su año, que hace otra compu. */
  const porOtra = new Map<string, number>();
  let apartada: { trabajo: string; fecha: string } | null = null;
  /** La que se le dijo a la página, mientras no la pueda pedir. */
  let porPedir: { suya: string; vuelta: string; programada: number; otraVez: boolean } | null =
    null;
  /** Cuándo corrió en cada una, aunque no se haya podido guardar: pedirla otra vez gasta. */
  const yaCorrio = new Map<string, string>();
  /** Lo último que se avisó, para no repetirlo cada minuto. */
  let dicho = '';
  const despierta = crearDespierta(ahora);

  function decir(vuelta: string, aviso: AvisoDeRutina): void {
    const este = `${vuelta} ${aviso.tipo}`;
    if (dicho === este) return;
    dicho = este;
    avisar(estado, tabla.alAvisoRutina, aviso);
  }

  function anotarUltima(trabajo: string) {
    const ultima = new Date(ahora()).toISOString();
    const suya = enSuAno(trabajo);
    yaCorrio.set(suya, ultima);
    return cuaderno.cambiar(antes => ({
      ...antes,
      ultimas: { ...antes.ultimas, [suya]: ultima },
    }));
  }

  /** La revisión de qué día acaba de hacerse; null si la de hoy todavía no llega a su hora. */
  async function deQueDia(trabajo: string): Promise<string | null> {
    if (apartada?.trabajo === enSuAno(trabajo)) return apartada.fecha;
    const [hoy, rutina] = [new Date(ahora()), await leer()];
    const sigue = siguienteVuelta(rutina, hoy.getTime(), hoy.toISOString());
    return sigue !== null && iso(new Date(sigue)) === iso(hoy) ? null : iso(hoy);
  }

  async function semanaPara(programada: number) {
    if (leida?.programada !== programada || ahora() - leida.cuando > MEDIA_HORA) {
      const limites = await limitesAhora(MEDIA_HORA).catch(() => null);
      const fresca = limites && ahora() - limites.cuando < MEDIA_HORA;
      leida = { programada, cuando: ahora(), semana: fresca ? limites.semana : null };
    }
    return leida.semana;
  }

  /** La de esa auditoría, entre lo que su asistente todavía no acaba. */
  const encargoDe = (trabajo: string) => `rutina ${enSuAno(trabajo)}`;

  /**
   * La que le toca a esa auditoría; `otraVez`, si ya se pidió y el asistente no la acabó: Claude no le contestó, o se
   * cerró la aplicación.
   */
  async function cualToca(trabajo: string): Promise<(Vuelta & { otraVez: boolean }) | null> {
    const suya = enSuAno(trabajo);
    const quedo =
      (await piezas.encargos().quedo(encargoDe(trabajo))) && piezas.encargos().toca(trabajo);
    const rutina = await leer();
    const nueva = toca(rutina, ahora(), yaCorrio.get(suya) ?? rutina.ultimas[suya]);
    if (nueva) return { ...nueva, otraVez: false };
    const suVuelta = quedo ? toca(rutina, ahora(), undefined) : null;
    return suVuelta && { ...suVuelta, atrasada: false, otraVez: true };
  }

  /** En el año que se ve: cada uno tiene su revisión. */
  async function revisar(): Promise<void> {
    const trabajo = abierta();
    if (foto || !trabajo || !estado.ventana || estado.ventana.destruida) return;
    await enElQueSeVe(trabajo, piezas.registro, () => revisarEsa(trabajo));
  }

  async function revisarEsa(trabajo: string): Promise<void> {
    const suya = enSuAno(trabajo);
    const vuelta = await cualToca(trabajo);
    if (!vuelta) return;
    const { programada, atrasada, otraVez } = vuelta;
    const cual = `${suya} ${programada}`;
    if (espera?.vuelta === cual && ahora() < espera.hasta) return;
    // A la de ejemplo no le llega nada, y a la que ya se cerró tampoco.
    if ((await piezas.registro.leerAlta(trabajo))?.ejemplo || (await yaCerro(trabajo))) return;

    if (await piezas.copiaInicialDe(trabajo)) return;

    const semana = await semanaPara(programada);
    // Mientras se preguntaba, la persona pudo revisarla a mano o cambiar el horario.
    if ((await cualToca(trabajo))?.programada !== programada) return;
    const rutina = await leer();
    const { correr, aviso, renovado } = decidirUso(semana, rutina, ahora());
    if (renovado)
      await cuaderno.cambiar(antes => {
        const { respuesta, ...sinElla } = antes;
        return respuesta ? sinElla : antes;
      });
    // Mientras se preguntaba, la persona pudo abrir otra.
    if (abierta() !== trabajo) return;
    if (!correr) {
      if (aviso && semana)
        // Que se acabó vale para todas: en cada una se volvería a decir al abrirla.
        decir(aviso === 'agotado' ? String(programada) : cual, {
          tipo: aviso,
          pct: Math.round(semana.pct),
          renueva: renuevaEnEspanol(semana.renueva),
        });
      return;
    }

    porPedir = { suya, vuelta: cual, programada, otraVez };
    const hora = horaDeTexto(rutina.hora);
    // La que esperó a que el asistente acabara, o a un sí, no se perdió por estar apagada.
    const estabaCerrada = atrasada && programada < despierta();
    const dia = diaDeLaVuelta(programada, ahora());
    avisar(estado, tabla.alTocaRutina, { trabajo: suya, atrasada: estabaCerrada, hora, dia });
  }

  /** La aparta para esta compu; contesta si le toca. */
  async function apartar(
    trabajo: string,
    { vuelta, programada }: NonNullable<typeof porPedir>,
  ): Promise<boolean> {
    const fecha = iso(new Date(programada));
    const reserva = await piezas
      .reservar?.(trabajo, { fecha, programada: new Date(programada).toISOString() })
      .catch(() => null);
    const hasta = Date.parse(reserva?.desde ?? '');
    const leTocaAOtra = reserva?.espera === true && hasta > ahora();
    if (!leTocaAOtra && reserva?.ok !== false) {
      apartada = { trabajo: enSuAno(trabajo), fecha };
      return true;
    }
    porOtra.set(enSuAno(trabajo), programada);
    if (leTocaAOtra) espera = { vuelta, hasta };
    else {
      await piezas.encargos().olvidar(encargoDe(trabajo));
      await anotarUltima(trabajo);
    }
    const copias = entreCompusPrendido(piezas.sistema) ? ` ${COPIAS_AL_DIA}` : '';
    const texto = `${reserva?.mensaje || OTRA_COMPU}${copias}`;
    decir(vuelta, { tipo: 'otra', texto, trabajo: enSuAno(trabajo) });
    return false;
  }

  let enCurso: Promise<void> | null = null;
  const revisarRutina = (): Promise<void> => {
    despierta();
    enCurso ??= revisar().finally(() => {
      enCurso = null;
    });
    return enCurso;
  };
  const enUnMomento = (ms: number) => void setTimeout(() => revisarRutina().catch(() => {}), ms);

  const respuestas: Respuestas<typeof tabla> = {
    async rutina() {
      // Una página recién cargada no tiene a la vista lo que se le preguntó a la anterior.
      dicho = '';
      return paraPantalla(await leer(), ahora());
    },

    async guardarRutina(horario) {
      const quedo = await cuaderno.cambiar(antes => {
        const { modo, hora, dias } = normalizar({ ...antes, ...horario });
        const igual =
          modo === antes.modo && hora === antes.hora && dias.join() === antes.dias.join();
        const desde = igual ? {} : { desde: new Date(ahora()).toISOString() };
        // Pidió otra vez que corra sola: ya no está en pausa. Con el límite casi lleno se le vuelve a preguntar.
        const { respuesta, ...demas } = antes;
        const sigue = respuesta?.decision === 'seguir' ? { respuesta } : {};
        return { ...demas, ...sigue, modo, hora, dias, ...desde };
      });
      enUnMomento(1000);
      return paraPantalla(quedo, ahora());
    },

    async apartarRutina(trabajo) {
      if (porPedir?.suya !== enSuAno(trabajo)) return false;
      // La que se repite ya era de esta compu.
      return porPedir.otraVez || apartar(trabajo, porPedir);
    },

    async rutinaCorrio({ trabajo, boton = false }) {
      if (!piezas.registro.leerRegistro().recientes.includes(trabajo)) return false;
      medida.empezar(trabajo);
      porPedir = null;
      // La que pide la persona, ella ve si no se pudo.
      const id = encargoDe(trabajo);
      if (boton) await piezas.encargos().olvidar(id);
      else await piezas.encargos().anotar({ id, trabajo, ejercicio: anoPedido(trabajo) });
      void deQueDia(trabajo)
        .then(fecha => fecha && piezas.terminar?.(trabajo, fecha))
        .catch(() => {});
      apartada = null;
      await anotarUltima(trabajo);
      return true;
    },

    async responderRutina(decision) {
      const semana = leida?.semana;
      if ((decision !== 'seguir' && decision !== 'pausar') || !semana) return null;
      // Si no se puede guardar, se vuelve a preguntar.
      dicho = '';
      // Claude Code no siempre dice cuándo se renueva.
      const renueva = semana.renueva ?? '';
      const quedo = await cuaderno.cambiar(antes => ({
        ...antes,
        respuesta: { renueva, decision },
      }));
      if (decision === 'seguir') enUnMomento(500);
      return paraPantalla(quedo, ahora());
    },
  };

  return {
    leer,
    /** Las copias de las carpetas siguen su horario. */
    paraCopias: {
      rutina: async () => paraPantalla(await leer(), ahora()),
      porOtra: (trabajo: string) => porOtra.get(enSuAno(trabajo)),
    },
    revisarRutina,
    revisarMedida: medida.revisar,
    /** La auditoría cambió de carpeta: la revisión que ya se le hizo hoy no se repite en la de ahora. */
    mudar: (deAntes: string, hoy: string) =>
      cuaderno.cambiar(antes => ({
        ...antes,
        ultimas: conLaMudada(antes.ultimas, deAntes, hoy),
      })),
    respuestas,
    /** Lo que el panel enseña. */
    claves: {
      rutinaGasto: loQueGasta(MEDIDAS),
      confirmaEspera: deMemoria(async trabajo => {
        const rutina = await leer();
        return quienConfirma(rutina, ahora(), rutina.ultimas[enSuAno(trabajo)]);
      }),
    },
  };
}
