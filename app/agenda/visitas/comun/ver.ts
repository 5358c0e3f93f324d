// Las visitas en palabras, como las enseña su sección del panel.

import type { Papel } from '../../../cimientos/panel/comun/avance.ts';
import {
  type CualVisita,
  losDeUnaSola,
  type Plan,
  type Visita,
  type Visitas,
} from '../../../cimientos/panel/comun/visitas.ts';
import { deIso, iso, MESES, mes, texto } from '../../../cimientos/texto/comun/fecha.ts';

export interface FilaDeVisita {
  clave: CualVisita;
  nombre: string;
  periodo: string;
  /** Su corte o su cierre. */
  corte: string | null;
  estado: 'abierta' | 'terminada' | 'despues' | 'propuesta' | 'sin_abrir';
  /** El día en que empieza, si se dijo; la final, cuando alguien la abre. */
  fecha: string | null;
  /** Los que van sólo en ella. */
  papeles: string[];
}

export interface VisitsRecord {
  estado: 'recomendada' | CualVisita;
  /** Cuándo se recomendó, o se decidió. */
  cuando: string | null;
  /** El último mes que hoy se llena («2026-09»). */
  hasta: string | null;
  puedeAbrirFinal: boolean;
  texto: string;
  /** La regla de la que está abierta. */
  general: string | null;
  lista: FilaDeVisita[];
}

/** «septiembre de 2026»; lo que no es un mes se queda como está. */
export function textoMes(valor: string): string {
  const fecha = deIso(`${valor}-01`);
  return fecha ? `${MESES[fecha.getMonth()]} de ${fecha.getFullYear()}` : valor;
}

const textoFecha = (valor: string) => texto(valor) || valor;

function ultimoDia(valor: string): string {
  const fecha = deIso(`${valor}-01`);
  if (!fecha) return valor;
  fecha.setDate(mes(fecha.getFullYear(), fecha.getMonth() + 1).dias);
  return iso(fecha);
}

/** El día del corte o del cierre; si no se dijo, el último de su último mes. */
const corteDe = ({ corte, hasta }: Visita): string => textoFecha(corte ?? ultimoDia(hasta));
const meses = ({ desde, hasta }: Visita) => `de ${textoMes(desde)} a ${textoMes(hasta)}`;
const deLaFinal = (final: Visita) => `${meses(final)}, y el cierre al ${corteDe(final)}`;

function filas(
  plan: Plan,
  abierta: CualVisita | null,
  seFecho = false,
  alcance: readonly Papel[] = [],
): FilaDeVisita[] {
  const deUnaSola = losDeUnaSola(plan, alcance);
  return (['preliminar', 'final'] as const).flatMap((clave): FilaDeVisita[] => {
    const visita = plan[clave];
    if (!visita) return [];
    const previa = clave === 'preliminar';
    const corte = corteDe(visita);
    const estado =
      abierta === null
        ? 'propuesta'
        : seFecho
          ? previa || clave === abierta
            ? 'terminada'
            : 'sin_abrir'
          : clave === abierta
            ? 'abierta'
            : previa
              ? 'terminada'
              : 'despues';
    return [
      {
        clave,
        nombre: previa ? 'Visita preliminar' : plan.preliminar ? 'Visita final' : 'Una sola visita',
        periodo: `De ${meses(visita).slice(3)}`,
        corte: corte && `${previa ? 'Su corte, el' : 'Y el cierre, al'} ${corte}`,
        estado,
        fecha: clave === 'final' && plan.preliminar ? null : visita.fecha,
        papeles: deUnaSola.filter(una => una.visita === clave).map(una => una.papel),
      },
    ];
  });
}

const LOS_DEMAS = 'Los demás papeles van en las dos visitas, cada vez con su periodo.';

/** Falta decidir: nadie lo ha hecho, o el asistente recomendó otra cosa después. */
const porDecidir = ({ decidida, recomendada }: Visitas): boolean =>
  !decidida ||
  Boolean(decidida.cuando && recomendada?.cuando && decidida.cuando < recomendada.cuando);

/** `seFecho`: el informe ya tiene fecha, y con él acabaron las visitas. */
export function paraVer(
  visitas: Visitas | null,
  seFecho = false,
  alcance: readonly Papel[] = [],
): VisitsRecord | null {
  if (!visitas) return null;
  const { decidida, recomendada, abierta } = visitas;
  if (porDecidir(visitas) && recomendada && !seFecho)
    return {
      estado: 'recomendada',
      cuando: recomendada.cuando,
      hasta: null,
      puedeAbrirFinal: false,
      texto:
        'El asistente recomendó el periodo de la auditoría y qué papeles van en cada visita: falta que lo decidas en el chat.',
      general: null,
      lista: filas(recomendada, null),
    };
  if (!decidida) return null;
  const { cuando, preliminar, final } = decidida;
  const lista = filas(decidida, abierta, seFecho, alcance);
  if (abierta === 'preliminar' && preliminar)
    return {
      estado: 'preliminar',
      cuando,
      hasta: preliminar.hasta,
      puedeAbrirFinal: final !== null && !seFecho,
      texto: `Visita preliminar: ${meses(preliminar)}; su corte, el ${corteDe(preliminar)}.`,
      general: seFecho
        ? null
        : `Los papeles se llenan hasta el corte, aunque lleguen datos de después, y al cliente se le pide sólo lo de este periodo. ${LOS_DEMAS}`,
      lista,
    };
  return {
    estado: 'final',
    cuando,
    hasta: final?.hasta ?? null,
    puedeAbrirFinal: false,
    texto: final ? `${preliminar ? 'Visita final' : 'Una sola visita'}: ${deLaFinal(final)}.` : '',
    general: preliminar
      ? `Cubre lo que pasó entre el corte y el cierre, y el cierre. ${LOS_DEMAS}`
      : 'Cubre el ejercicio completo, hasta el cierre.',
    lista,
  };
}
