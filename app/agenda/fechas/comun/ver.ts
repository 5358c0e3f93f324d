// El calendario de una auditoría en palabras: cada fecha con su estado, y la que más urge arriba del panel.
import { esRegistro, registros } from '../../../cimientos/nucleo/comun/formas.ts';
import type { Pastilla } from '../../../cimientos/panel/comun/estados.ts';
import { conMayuscula, diasHasta, texto as enLetra } from '../../../cimientos/texto/comun/fecha.ts';
import { type TeamIndependenceView, paraVer as verEquipo } from './equipo.ts';
import { type VerLegajo, verLegajo } from './legajo.ts';

export interface FilaDeCalendario {
  clave: string;
  titulo: string;
  /** «4 de enero de 2027»; null si no tiene día, o si su texto ya lo dice. */
  fecha: string | null;
  texto: string;
  /** A quién le toca. */
  nota: string | null;
  fundamento: string | null;
  pastilla: Pastilla;
  hecha: boolean;
  /** Se dice también arriba del panel. */
  avisa: boolean;
  /** Lo que la pone en riesgo se le pidió al cliente, o al equipo. */
  deCliente: boolean;
  deEquipo: boolean;
  /** La independencia de cada persona del equipo, si la lleva la nube del despacho. */
  equipo: TeamIndependenceView | null;
  /** Como queda en cuanto quien la mira confirma la suya, si le falta. */
  conLaMia: FilaDeCalendario | null;
}

export interface AvisoDeFecha {
  titulo: string;
  texto: string;
  pastilla: Pastilla;
  /** Cuántas otras avisan. */
  mas: number;
}

export interface DatesRecord {
  filas: FilaDeCalendario[];
  aviso: AvisoDeFecha | null;
  /** Alguna tiene día: se pueden llevar a otro calendario. */
  conDias: boolean;
  legajo: VerLegajo;
}

const ESTADOS: Readonly<Record<string, Pastilla>> = {
  hecho: { tono: 'ok', texto: 'Hecho' },
  en_curso: { tono: 'azul', texto: 'En curso' },
  vencida: { tono: 'rojo', texto: 'Ya pasó' },
  hoy: { tono: 'warn', texto: 'Hoy' },
  sin_fecha: { tono: '', texto: 'Sin fecha' },
  estimado: { tono: '', texto: 'Estimado' },
  falta: { tono: 'warn', texto: 'Falta' },
};

/** Su día no es un plazo, o ya va en su texto. */
const YA_LA_DICEN = ['carta', 'independencia', 'solicitudes', 'legajo'];

const palabra = (valor: unknown) => (typeof valor === 'string' ? valor : '');

type Dicha = Readonly<Record<string, unknown>>;

export function pastillaDe(dicha: Dicha): Pastilla {
  if (dicha.para) return { tono: 'rojo', texto: 'Sin respuesta' };
  const estado = palabra(dicha.estado);
  return (
    ESTADOS[estado] ?? {
      tono: estado === 'proxima' ? 'warn' : '',
      texto: conMayuscula(palabra(dicha.cuando)),
    }
  );
}

/** Los que cambian con sólo que pase un día. */
const CORREN: readonly unknown[] = ['vencida', 'hoy', 'proxima', 'lejana'];

function cuantoFalta(dias: number): string {
  const cerca = { '-1': 'ayer', 0: 'hoy', 1: 'mañana' }[dias];
  return cerca ?? (dias > 0 ? `en ${dias} días` : `hace ${-dias} días`);
}

/** También lo que la pone en riesgo. Una visita no vence: sólo pasa. */
const esDeUnaVisita = (clave: unknown) => /^(?:riesgo_)?visita/.test(palabra(clave));

function desdeHoy(dicha: Dicha, hoy: Date): Dicha {
  const dias = diasHasta(dicha.fecha, hoy);
  const { clave, cuando: decia, cuando_aviso: avisa, estado } = dicha;
  if (dias === null || !CORREN.includes(estado)) return dicha;
  const cuando = cuantoFalta(dias);
  // Cómo va una visita lo sabe la compu que la lleva.
  const vencio = dias < 0 && !esDeUnaVisita(clave);
  return {
    ...dicha,
    cuando,
    estado: dias === 0 ? 'hoy' : vencio ? 'vencida' : estado === 'lejana' ? estado : 'proxima',
    ...(avisa ? { cuando_aviso: palabra(avisa).replace(palabra(decia), cuando) } : {}),
  };
}

/** El calendario que mandó otra compu, quizá hace días: cuánto falta para cada fecha se cuenta desde hoy. */
export function contadoDesdeHoy<D extends Dicha | null>(dicho: D, hoy = new Date()): D {
  const todas = (lista: unknown) =>
    Array.isArray(lista) ? lista.map(una => (esRegistro(una) ? desdeHoy(una, hoy) : una)) : lista;
  return dicho && { ...dicho, calendario: todas(dicho.calendario), avisos: todas(dicho.avisos) };
}

function filaDe(dicha: Record<string, unknown>): FilaDeCalendario {
  const clave = palabra(dicha.clave);
  const hecha = dicha.estado === 'hecho';
  const yaLaDice =
    Boolean(dicha.para) ||
    YA_LA_DICEN.includes(clave) ||
    (hecha && (clave === 'informe' || clave === 'dictamen'));
  return {
    clave,
    titulo: palabra(dicha.titulo),
    fecha: yaLaDice ? null : enLetra(palabra(dicha.fecha)) || null,
    texto: palabra(dicha.texto),
    nota: palabra(dicha.nota) || null,
    fundamento: palabra(dicha.fundamento) || null,
    pastilla: pastillaDe(dicha),
    hecha,
    avisa: dicha.aviso === true,
    deCliente: dicha.de_cliente === true,
    deEquipo: dicha.de_equipo === true,
    equipo: verEquipo(dicha.equipo),
    conLaMia: esRegistro(dicha.con_la_mia) ? filaDe(dicha.con_la_mia) : null,
  };
}

/** Para cuándo es lo que avisa. */
function cuandoDe(dicho: Dicha): string {
  const { clave, cuando, cuando_aviso, estado } = dicho;
  if (cuando_aviso) return conMayuscula(palabra(cuando_aviso));
  const vencio = estado === 'vencida' && !esDeUnaVisita(clave) && palabra(cuando);
  return conMayuscula(vencio ? `venció ${vencio}` : palabra(cuando));
}

/** De lo que contesta el calendario; null si no lo trae. */
export function paraVer(dicho: Dicha | null): DatesRecord | null {
  if (!Array.isArray(dicho?.calendario)) return null;
  const calendario = dicho.calendario.filter(esRegistro);
  const avisos = registros(dicho.avisos);
  const [primero] = avisos;
  return {
    filas: calendario.map(filaDe),
    aviso: primero
      ? {
          titulo: palabra(primero.titulo),
          texto: palabra(primero.texto),
          pastilla: {
            tono: primero.estado === 'vencida' ? 'rojo' : 'warn',
            texto: cuandoDe(primero),
          },
          mas: avisos.length - 1,
        }
      : null,
    // Lo que ya se firmó no se lleva: sin nada más, el archivo saldría vacío.
    conDias: calendario.some(
      ({ clave, fecha }) => Boolean(fecha) && clave !== 'carta' && clave !== 'independencia',
    ),
    legajo: verLegajo(dicho.legajo, calendario.find(({ clave }) => clave === 'informe')?.fecha),
  };
}
