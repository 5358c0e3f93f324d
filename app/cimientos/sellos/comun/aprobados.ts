// Un papel está aprobado si lo dice el sello de una persona, y como lo dice ese sello; si no, está listo y alguien
// lo aprueba. El plugin cuenta igual (`plugin/expediente/aprobaciones.py`).
import type { Avance, Papel } from '../../panel/comun/avance.ts';

export interface Sello {
  decide: string;
  quien: string;
  fecha: string;
  que: Record<string, unknown>;
}

interface Firma {
  fecha?: string;
  rubro?: string;
  papel?: string;
  corrida?: string;
  quien?: string;
}

interface Sellada {
  ejercicio: string;
  aprobacion: Firma;
  nota?: string;
  primera?: boolean;
}

/** Uno que alguien cambió después de aprobarse. */
export interface Cambiado {
  rubro: string;
  nombre: string;
  corrida: string;
  nota: string;
}

/** La de un papel aprobado al que se le pidió un cambio que no se pudo hacer. */
const SIGUE = 'El cambio que se pidió no se hizo y el papel sigue como estaba.';

const llave = (...partes: unknown[]) => partes.map(una => String(una ?? '')).join('\n');
const cual = ({ rubro, nombre, corrida }: Papel | Cambiado) => llave(rubro, nombre, corrida);

export function contarAprobados(
  avance: Avance,
  ejercicio: string,
  sellos: readonly Sello[],
  cambiados: readonly Cambiado[] = [],
): Avance {
  const selladas = new Map(
    sellos
      .filter(({ decide }) => decide === 'aprobar')
      .map(({ que }) => {
        const { aprobacion: a, ejercicio: suyo } = que as unknown as Sellada;
        return [llave(suyo, a.rubro, a.papel, a.corrida, a.fecha), que as unknown as Sellada];
      }),
  );
  const notas = new Map(cambiados.map(uno => [cual(uno), uno.nota]));
  const suyaDe = (papel: Papel, firma: Firma | undefined, primera: boolean) => {
    const suya = selladas.get(llave(ejercicio, cual(papel), firma?.fecha));
    return suya && Boolean(suya.primera) === primera ? suya : null;
  };

  function comoCuenta(papel: Papel): Papel {
    if (papel.estado === 'listo' && papel.primera_firma) {
      const { primera_firma, ...queda } = papel;
      const suya = suyaDe(papel, primera_firma, true);
      return suya ? { ...queda, primera_firma: { quien: suya.aprobacion.quien ?? '' } } : queda;
    }
    if (papel.estado !== 'revisado') return papel;
    const { aprobacion, nota, ...queda } = papel;
    const suya = suyaDe(papel, aprobacion, false);
    if (!suya) return { ...queda, estado: 'listo' };
    const cambio = notas.get(cual(papel));
    if (cambio) return { ...queda, estado: 'listo', nota: cambio, cambio_aprobado: true };
    const dicha = [suya.nota, nota?.startsWith(SIGUE) && SIGUE].filter(Boolean).join(' ');
    return { ...queda, aprobacion: { ...suya.aprobacion }, ...(dicha && { nota: dicha }) };
  }
  return { ...avance, papeles: avance.papeles.map(comoCuenta) };
}
