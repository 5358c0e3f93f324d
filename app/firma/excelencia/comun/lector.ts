// Lo que entendió de cada papel alguien que no lo hizo, y los que esperan que los lea.
import { esRegistro, textos } from '../../../cimientos/nucleo/comun/formas.ts';
import { cifra } from '../../../cimientos/preguntas/comun/costo.ts';
import { numero, type Registro, registros, texto } from '../../piezas/comun/fila.ts';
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

function lectura(una: Registro): FilaDelLector {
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
      ...comun(una, papel),
    };
  const regreso = una.regreso === true || una.estado_papel === 'por_corregir';
  const atendido = esRegistro(una.seguimiento) ? frase(una.seguimiento.atendido) : '';
  const nota = regreso
    ? 'Regresó con eso como su corrección; ya corregido, se vuelve a leer.'
    : `Ya estaba aprobado: no se desaprueba. ${atendido || 'Lo que le faltó va a pendientes para el encargado.'}`;
  return {
    tipo: 'lectura',
    entiende: false,
    tono: 'espera',
    chip: regreso ? 'Regresó' : 'No se entendió',
    renglones: [['Le faltó', textos(una.falta).map(fraseAparte).filter(Boolean).join(' ')]],
    ...comun(una, papel, nota),
  };
}

const espera = (una: Registro): FilaDelLector => ({
  tipo: 'espera',
  tono: 'espera',
  chip: 'Espera su lectura',
  motivo: texto(una.motivo) || null,
  renglones: [['Por qué', fraseAparte(una.razon)]],
  ...comun(una, texto(una.papel)),
});

export function lectorParaVer(dicho: unknown): LoLeido | null {
  if (!esRegistro(dicho) || !Array.isArray(dicho.lecturas)) return null;
  const leidas = registros(dicho.lecturas).filter(una => texto(una.papel) && una.vigente);
  const tocan = registros(dicho.tocan).filter(una => texto(una.papel));
  if (leidas.length + tocan.length === 0) return null;
  return {
    filas: [...leidas.map(lectura), ...tocan.map(espera)],
    seEntendio: numero(dicho.se_entendio),
    noSeEntendio: numero(dicho.no_se_entendio),
    esperan: tocan.length,
    sinLector: numero(dicho.sin_lector),
    veces: cifra(dicho.veces),
  };
}
