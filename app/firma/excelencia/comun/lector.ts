// Lo que entendió de cada papel alguien que no lo hizo, y los que esperan que los lea.
import { esRegistro, registros, textos } from '../../../cimientos/nucleo/comun/formas.ts';
import { cifra } from '../../../cimientos/preguntas/comun/costo.ts';
import { numero, type Registro, texto } from '../../piezas/comun/fila.ts';
import { comun, conTexto, type FilaDeExcelencia, frase, fraseAparte } from './fila.ts';

export interface FilaDelLector extends FilaDeExcelencia {
  tipo: 'lectura' | 'espera';
  entiende?: boolean;
  /** Por qué espera: «riesgo», «pedido»… */
  motivo?: string | null;
}

export interface LoLeido {
  filas: readonly FilaDelLector[];
  seEntendio: number;
  noSeEntendio: number;
  esperan: number;
  sinLector: number;
  /** Lo que gasta una lectura, contra un papel a fondo. */
  veces: number | null;
}

function lectura(una: Registro, cerrado: boolean): FilaDelLector {
  const papel = texto(una.papel);
  if (una.entiende === true)
    return {
      tipo: 'lectura',
      entiende: true,
      tono: 'listo',
      chip: 'Se entiende',
      renglones: conTexto(
        ['Qué se hizo', frase(una.hizo)],
        ['Qué salió', frase(una.salio)],
        ['Qué se concluyó', frase(una.concluyo)],
      ),
      ...comun(una, papel, cerrado),
    };
  const regreso = una.regreso === true || una.estado_papel === 'por_corregir';
  const atendido = esRegistro(una.seguimiento) ? frase(una.seguimiento.atendido) : '';
  const luego = cerrado ? '' : '; ya corregido, se vuelve a leer';
  const va = cerrado ? '' : 'Lo que le faltó va a pendientes para el encargado.';
  const nota = regreso
    ? `Regresó con eso como su corrección${luego}.`
    : `Ya estaba aprobado: no se desaprueba. ${atendido || va}`.trim();
  return {
    tipo: 'lectura',
    entiende: false,
    tono: 'espera',
    chip: regreso ? 'Regresó' : 'No se entendió',
    renglones: [['Le faltó', textos(una.falta).map(fraseAparte).filter(Boolean).join(' ')]],
    ...comun(una, papel, cerrado, nota),
  };
}

const espera = (una: Registro, cerrado: boolean): FilaDelLector => ({
  tipo: 'espera',
  tono: 'espera',
  chip: 'Espera su lectura',
  motivo: texto(una.motivo) || null,
  renglones: [['Por qué', fraseAparte(una.razon)]],
  ...comun(una, texto(una.papel), cerrado),
});

export function lectorParaVer(dicho: unknown, cerrado = false): LoLeido | null {
  if (!esRegistro(dicho) || !Array.isArray(dicho.lecturas)) return null;
  const leidas = registros(dicho.lecturas).filter(una => texto(una.papel) && una.vigente);
  const tocan = registros(dicho.tocan).filter(una => texto(una.papel));
  if (leidas.length + tocan.length === 0) return null;
  return {
    filas: [...leidas.map(una => lectura(una, cerrado)), ...tocan.map(una => espera(una, cerrado))],
    seEntendio: numero(dicho.se_entendio),
    noSeEntendio: numero(dicho.no_se_entendio),
    esperan: tocan.length,
    sinLector: numero(dicho.sin_lector),
    veces: cifra(dicho.veces),
  };
}
