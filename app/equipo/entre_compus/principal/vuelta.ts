// La vuelta entre las compus de un equipo: cada 3 minutos, y de todas las auditorías de ésta, deja lo suyo, aplica lo
// que le contestaron las demás y avisa de lo que llegó.
import type { SesionesDeLaApp } from '../../../asistente/sesiones/principal/crear.ts';
import type { Encargos } from '../../../asistente/sesiones/principal/registro/encargos.ts';
import { esRegistro } from '../../../cimientos/nucleo/comun/formas.ts';
import { enElAno, yaCerro } from '../../../cimientos/nucleo/principal/ano.ts';
import type { Base } from '../../../cimientos/nucleo/principal/base.ts';
import { crearCuaderno } from '../../../cimientos/nucleo/principal/cuaderno.ts';
import type { NoSeAplico } from '../../../cimientos/nucleo/principal/no_se_aplico.ts';
import { entreVeces, MINUTO } from '../../../cimientos/nucleo/principal/reloj.ts';
import { ultimoJson } from '../../../cimientos/programas/principal/respuesta.ts';
import { comoTrabajo, conLaMudada, type Trabajo } from '../../../cimientos/puente/comun/trabajo.ts';
import {
  type Aplicada,
  avisoAplicado,
  avisoContesto,
  avisoLlego,
  type Llegado,
} from '../comun/avisos.ts';
import { noAplicadas } from '../comun/no_aplicadas.ts';
import { paraLaPantalla } from '../comun/pantalla.ts';
import { papelesDeOtras } from '../comun/papeles.ts';
import { elPedido, type MensajeDeMejora } from '../comun/pedido.ts';
import type { Espera } from '../comun/registros.ts';

const CADA = entreVeces(3 * MINUTO);
const LIMITE = 240_000;
/** De cuántas cosas se recuerda, por auditoría y año, que ya se avisó. */
const AVISADAS = 3000;

interface PorDecir {
  mensaje?: string;
  visible?: string;
  pedido?: Parameters<typeof elPedido>[1];
}

/** Lo que contesta `del_equipo.py vuelta` de cada auditoría. */
export interface DeUna {
  trabajo: string;
  ejercicio?: string;
  empresa?: string;
  publicado?: { ok: boolean; razon?: string; detalle?: string };
  aplicadas?: (Aplicada & { rid: string; compu?: string; por_decir?: PorDecir })[];
  /** Lo que falta decirle a su asistente, de ésta o de otra vuelta. */
  por_decir?: { rid: string; quien: string; dice: PorDecir; ejercicio?: string }[];
  clase_error?: string;
  espera?: Espera;
  firma?: string;
  /** Aquí o en otra compu cambió algo de lo que es de toda la auditoría. */
  por_juntar?: boolean;
}

type Piezas = Pick<
  Base,
  'abierta' | 'anotar' | 'anotarDelEquipo' | 'datos' | 'notificar' | 'programaConCarpetas'
> & {
  trabajos: () => Promise<string[]>;
  hayNube: () => Promise<boolean>;
  prendido: () => boolean;
  persona: () => Promise<string>;
  auxiliarEn: (trabajo: string) => Promise<boolean>;
  /** La firma la persona de esta compu: también le espera lo que es del socio y lo que ya lleva la primera firma. */
  firmaEn: (trabajo: string, ejercicio?: string) => Promise<boolean>;
  decirlo: ReturnType<typeof crearDecirlo>;
  /** Si lo de esta compu quedó en la carpeta del equipo. */
  intentoGuardar: (trabajo: string, seGuardo: boolean) => void;
  /** Avisa de lo que no se aplicó, una vez. */
  decirNoSeAplico: (unas: readonly NoSeAplico[]) => Promise<void>;
  /** Lo que se sabe hoy de las demás compus de una auditoría, también de las que no están abiertas. */
  alSaber: (cual: Trabajo, espera: Espera) => void;
  /** Junta lo que es de toda la auditoría; la abierta se junta sola. */
  juntar: (trabajo: string) => void;
  /** Cambió algo de la auditoría abierta. */
  alCambiar: () => void;
  /** Ya se aplicó lo que llegó, y a estas auditorías les cambió algo. */
  alAcabar: (cambiaron: string[]) => void;
  ahora?: () => number;
};

const seguro = (valor: unknown, largo: number): string =>
  (typeof valor === 'string' ? valor : '').replace(/[^\p{L}\p{N} ._-]/gu, '').slice(0, largo);

type PorDecirle = Pick<DeUna, 'trabajo' | 'por_decir'>;

interface PiezasDeDecirlo extends Pick<Base, 'programaConCarpetas'> {
  decirle: SesionesDeLaApp['decirle'];
  encargos: () => Pick<Encargos, 'anotar' | 'sePidio'>;
  mensajeDeMejora: MensajeDeMejora;
}

/**
 * Lo contestado le toca a su asistente. Si ahora no se le puede decir, se le dice en otra vuelta; desde que lo tomó,
 * que lo acabe lo cuidan sus encargos.
 */
export function crearDecirlo(piezas: PiezasDeDecirlo) {
  const { decirle, encargos, mensajeDeMejora, programaConCarpetas } = piezas;
  /** Los que ya no hay que decir, y así quedó anotado: la vuelta que ya corría todavía los trae. */
  const anotados = new Set<string>();

  async function decirlo({ trabajo, por_decir: faltan = [] }: PorDecirle): Promise<void> {
    const porAnotar: string[] = [];
    for (const { rid, quien, dice, ejercicio = null } of faltan) {
      if (anotados.has(rid)) continue;
      const { mensaje: texto, visible } = dice.pedido
        ? elPedido(quien, dice.pedido, mensajeDeMejora)
        : dice;
      if (texto && !(await encargos().sePidio(rid))) {
        // En el chat de esta compu, sin su nombre parecería que lo escribió quien la usa.
        const dicho = { texto, visible: visible || texto, nota: quien && `Lo mandó ${quien}` };
        if (!(await enElAno(trabajo, ejercicio, () => decirle(trabajo, dicho)))) continue;
        await encargos().anotar({ id: rid, trabajo, ejercicio, texto });
      }
      porAnotar.push(rid);
    }
    if (porAnotar.length === 0) return;
    const cuales = porAnotar.flatMap(rid => ['--rid', rid]);
    const { codigo } = await programaConCarpetas('del_equipo.py', ['dicho', '--json', ...cuales], {
      cwd: trabajo,
      limite: LIMITE,
    });
    if (codigo === 0) for (const rid of porAnotar) anotados.add(rid);
  }

  /** Lo mismo puede venir a la vez de la vuelta y de lo decidido a distancia: de uno en uno, no se le dice dos veces. */
  let turno: Promise<unknown> = Promise.resolve();
  return (una: PorDecirle): Promise<void> => {
    const este = turno.then(() => decirlo(una));
    turno = este.catch(() => {});
    return este;
  };
}

export function crearVuelta(piezas: Piezas) {
  const { decirlo } = piezas;
  const { abierta, anotar, notificar, programaConCarpetas, ahora = Date.now } = piezas;
  const avisadas = crearCuaderno(`${piezas.datos}/del_equipo_avisados.json`, leido =>
    esRegistro(leido) ? (leido as Record<string, string[]>) : {},
  );
  /** Lo que ya se avisó: aquí también, por si no se puede anotar. */
  let yaAvisadas: Readonly<Record<Trabajo, readonly string[]>> = {};
  /** De cada auditoría, la firma de lo que ya se tiene: sin cambios no se vuelve a leer. */
  const conocidas = new Map<Trabajo, string>();
  const fallas = new Map<Trabajo, string>();
  let enCurso: Promise<void> | null = null;
  let ultima = 0;

  async function avisarLoQueLlego({ trabajo, ejercicio, empresa, espera }: DeUna): Promise<void> {
    // Un papel se llama igual cada año.
    const cual = comoTrabajo(trabajo, ejercicio);
    const firma = await piezas.firmaEn(trabajo, ejercicio);
    const cerrada = await enElAno(trabajo, ejercicio ?? null, () => yaCerro(trabajo)).catch(
      () => false,
    );
    const como = { auxiliar: await piezas.auxiliarEn(trabajo), firma, socio: firma, cerrada };
    const { compus } = paraLaPantalla(espera, como);
    const esperan = [
      ...compus.flatMap(c => [...c.preguntas, ...c.pendientes]).filter(uno => uno.meEspera),
      ...papelesDeOtras(espera, como)
        .filter(({ puedo }) => puedo.aprobar)
        // El que se corrigió, o se hizo otra vez, también llega.
        .map(papel => ({ ...papel, llave: `${papel.llave}:${papel.huella}` })),
    ];
    const contestados = compus
      .flatMap(c => c.pendientes)
      .filter(p => p.respondida?.mia && p.estadoEquipo?.clave === 'contestaron')
      .map(p => ({ ...p, llave: `${p.llave}:${p.respondida!.rid}` }));
    const ya = new Set(yaAvisadas[cual] ?? (await avisadas.leer())[cual] ?? []);
    const nuevos = <Uno extends { llave: string }>(todos: readonly Uno[]) =>
      todos.filter(({ llave }) => !ya.has(llave));
    const llegaron: (Llegado & { llave: string })[] = nuevos(esperan);
    const respuestas = nuevos(contestados);
    const nuevas = [...llegaron, ...respuestas].map(({ llave }) => llave);
    if (nuevas.length === 0) return;
    // Una versión de antes anotaba el papel sin su huella: de ése ya se avisó.
    const sinAvisar = llegaron.filter(({ llave }) => !ya.delete(llave.replace(/:[^:]*$/, '')));
    const todas = [...ya, ...nuevas].slice(-AVISADAS);
    yaAvisadas = { ...yaAvisadas, [cual]: todas };
    await avisadas.cambiar(antes => ({ ...antes, [cual]: todas })).catch(() => {});
    for (const aviso of [avisoContesto(respuestas, empresa), avisoLlego(sinAvisar, empresa)])
      if (aviso) void notificar(aviso);
  }

  function enLaBitacora({ trabajo, ejercicio, clase_error, aplicadas = [] }: DeUna): void {
    const cual = comoTrabajo(trabajo, ejercicio);
    if (clase_error && fallas.get(cual) !== clase_error)
      anotar(
        `entre compus: no se pudo hacer la vuelta de una auditoría (${seguro(clase_error, 40) || 'sin más datos'})`,
      );
    if (clase_error) fallas.set(cual, clase_error);
    else fallas.delete(cual);
    for (const { id, clase, compu, estado } of aplicadas)
      anotar(
        `entre compus: ${seguro(id, 20) || 'algo'} (${seguro(clase, 20) || 'sin clase'}), de ${seguro(compu, 60) || 'otra compu'}: ${seguro(estado, 20)}`,
      );
  }

  /** `enElDe` es su empresa, con ese año si lleva dos. */
  async function deUna(una: DeUna, enElDe: (ejercicio?: string) => string | undefined) {
    const { trabajo, ejercicio, aplicadas = [], empresa, espera, firma, publicado } = una;
    const sinEscribir = publicado?.ok === false && publicado.razon === 'sin_escribir';
    if (publicado?.ok || sinEscribir)
      enElAno(trabajo, ejercicio ?? null, () => piezas.intentoGuardar(trabajo, !sinEscribir));
    if (sinEscribir)
      piezas.anotarDelEquipo(
        `no se pudo escribir en la carpeta del equipo (${seguro(publicado.detalle, 40)})`,
      );
    enLaBitacora(una);
    const aviso = avisoAplicado(aplicadas, empresa);
    if (aviso) void notificar(aviso);
    await decirlo(una);
    if (espera) {
      piezas.alSaber(comoTrabajo(trabajo, ejercicio), espera);
      await avisarLoQueLlego(una);
      await piezas.decirNoSeAplico(
        noAplicadas(espera).map(suya => ({ ...suya, auditoria: enElDe(suya.ejercicio) ?? null })),
      );
    }
    if (una.por_juntar && trabajo !== abierta()) piezas.juntar(trabajo);
    if (trabajo === abierta() && (espera || aplicadas.length > 0)) piezas.alCambiar();
    // Lo que se quedó a medias se lee otra vez, y entonces se avisa.
    if (firma) conocidas.set(comoTrabajo(trabajo, ejercicio), firma);
  }

  async function dar(): Promise<void> {
    if (!piezas.prendido() || !(await piezas.hayNube())) return;
    const trabajos = await piezas.trabajos();
    if (trabajos.length === 0) return;
    ultima = ahora();
    const suyos = trabajos.flatMap(trabajo => ['--trabajo', trabajo]);
    const args = ['vuelta', '--json', '--con-espera', '--desde', '-', ...suyos];
    const { salida } = await programaConCarpetas('del_equipo.py', args, {
      // En pares: el nombre de un campo no cambia de Windows a Linux, y éstos son carpetas.
      entrada: JSON.stringify([...conocidas]),
      limite: LIMITE,
      persona: await piezas.persona(),
    });
    const dicho = ultimoJson(salida);
    const auditorias = esRegistro(dicho) && Array.isArray(dicho.auditorias) ? dicho.auditorias : [];
    // Lo que falle con una no detiene a las demás.
    const suyas = auditorias.filter(esRegistro) as unknown as DeUna[];
    // La que lleva dos años viene dos veces, y en las dos trae lo mismo por decir.
    const dichas = new Set<string>();
    // Y cada cosa se dice con su año.
    const deDos = ({ trabajo }: DeUna) => suyas.filter(una => una.trabajo === trabajo).length > 1;
    for (const una of suyas) {
      const { empresa } = una;
      const enElDe = (ano?: string) => (empresa && deDos(una) ? `${empresa}, ${ano}` : empresa);
      una.empresa = enElDe(una.ejercicio);
      una.por_decir = una.por_decir?.filter(({ rid }) => !dichas.has(rid));
      for (const { rid } of una.por_decir ?? []) dichas.add(rid);
      await deUna(una, enElDe).catch(() =>
        anotar('entre compus: no se pudo acabar la vuelta de una'),
      );
    }
    piezas.alAcabar(
      suyas
        .filter(({ aplicadas = [], espera }) => espera || aplicadas.length > 0)
        .map(({ trabajo }) => trabajo),
    );
  }

  return {
    vuelta({ forzar = false } = {}): Promise<void> {
      if (!enCurso && !forzar && Math.abs(ahora() - ultima) < CADA) return Promise.resolve();
      enCurso ??= dar().finally(() => {
        enCurso = null;
      });
      return enCurso;
    },
    /** La auditoría cambió de carpeta: lo que ya se avisó no se avisa otra vez en la de hoy. */
    mudarAvisado(deAntes: string, hoy: string) {
      yaAvisadas = conLaMudada(yaAvisadas, deAntes, hoy);
      return avisadas.cambiar(antes => conLaMudada(antes, deAntes, hoy));
    },
  };
}
