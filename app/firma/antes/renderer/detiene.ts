// Cada cosa que no deja fechar el informe: entera, con su marca, y con el botón que lleva a donde se resuelve.
import { botonPlaticar } from '../../../asistente/chat/renderer/caja/sobre.ts';
import { botonPedir } from '../../../asistente/chat/renderer/pedidos/pedir.ts';
import { porContestar } from '../../../asistente/sesiones/comun/tarjeta.ts';
import { soloVer } from '../../../cimientos/panel/renderer/copia.ts';
import {
  LO_PONEN,
  noLeToca,
  poneQuienFirma,
  sinDespacho,
} from '../../../cimientos/panel/renderer/en_equipo.ts';
import { irASeccion } from '../../../cimientos/panel/renderer/ir.ts';
import { visor } from '../../../cimientos/panel/renderer/visor.ts';
import { $, boton, con, nodo } from '../../../cimientos/piezas/renderer/nodo.ts';
import { llevarA } from '../../../cimientos/piezas/renderer/teclado/llevar.ts';
import { conMayuscula } from '../../../cimientos/texto/comun/fecha.ts';
import { botonLaFirmoYo } from '../../piezas/renderer/la_firmo_yo.ts';
import type { Detiene, Donde } from '../comun/ver.ts';

function irAPreparar(): void {
  llevarA($('#visor-preparar'));
  $('#preparar-auditoria')?.focus({ preventScroll: true });
}

const SECCIONES = {
  independencia: ['Ver el calendario', '#lista-calendario'],
  carta: ['Ver el calendario', '#lista-calendario'],
  calidad: ['Ver la calidad del encargo', '#lista-calidad'],
  pendientes: ['Ver los pendientes', '#lista-pendientes'],
  correcciones: ['Ver lo que chocó con un aviso', '#lista-sostenido'],
  papeles: ['Ver los papeles', '#visor-rubros'],
} as const;

const PEDIDOS = {
  materialidad: {
    boton: 'Pedir que la recomiende',
    texto:
      'La recomienda con su porqué, dentro de los porcentajes del despacho, y la decide una persona. Falta para fechar el informe.',
    visible: 'Recomienda la materialidad de la auditoría.',
    pedido:
      'Recomienda la materialidad de este ejercicio con `pendientes.py materialidad` y su porqué, dentro de los porcentajes del despacho (`pendientes.py parametros`): falta para fechar el informe, y la decide una persona.',
  },
  anotar: {
    boton: 'Pedir que lo anote',
    texto:
      'Lee el papel como está hoy y te deja en una tarjeta lo que concluyó, para que lo confirmes. Falta para fechar el informe.',
    visible: 'Anota lo que concluyó un papel ya aprobado.',
    pedido:
      'Anota lo que concluyó un papel ya aprobado, como está hoy (`cierre.py socio`, SISTEMA J): lo confirma una persona en su tarjeta.',
  },
  posteriores: {
    boton: 'Que entre al alcance',
    texto:
      'Lo agrega a los papeles de esta auditoría, para la visita final. Falta para fechar el informe.',
    visible: 'Que entre al alcance el papel “Hechos posteriores”.',
    pedido:
      'Agrega al alcance de este ejercicio, si no está, el papel “Hechos posteriores” (NIA 560), con sus procedimientos hasta la fecha del informe, y ponlo en la visita final.',
  },
  alcance: {
    boton: 'Que regresen al alcance',
    texto:
      'Regresa los que nadie decidió sacar. El que ya se había hecho se hace otra vez, a partir de lo que se entregó. Faltan para fechar el informe.',
    visible: 'Regresa al alcance los papeles que ya no están y nadie decidió sacar.',
    pedido:
      'Al alcance le faltan papeles que nadie decidió sacar. Regrésalos con `avance.py alcance`, cada uno con su área y sus procedimientos. El que ya se había hecho se lanza otra vez, y parte de lo que se entregó, que sigue en `entregas`.',
  },
} as const;

const es = <T extends object>(tabla: T, donde: Donde): donde is Donde & keyof T =>
  donde !== null && Object.hasOwn(tabla, donde);

/** Ya la recomendó y su tarjeta espera: la persona la decide ahí. Si pidió otra cifra, se puede volver a pedir. */
export const yaSeRecomendo = (): boolean =>
  (visor?.preguntas ?? []).some(
    una => porContestar(una) && una.materialidadDe && una.materialidadDe === visor?.ejercicio,
  );

/** Se aprobó un papel sin anotar lo que concluyó, y su tarjeta no espera en el chat. */
export const faltaAnotar = (): boolean =>
  (visor?.antes?.impide ?? []).some(({ donde }) => donde === 'anotar') &&
  !(visor?.preguntas ?? []).some(
    una => porContestar(una) && una.anota && una.recomendacion?.includes('“Saldos iniciales”'),
  );

/** Su renglón de «Lo que espera de ti» llega de la cuenta, después que el panel; sin la nube, no llega. */
export const sePoneArriba = (): boolean =>
  $('#te-espera-filas > [data-clave="socioFirma"]') !== null;

function resolver({ texto, donde }: Detiene, en: HTMLLIElement): HTMLElement | false {
  if (es(SECCIONES, donde)) {
    const [dice, suya] = SECCIONES[donde];
    return boton('liga ver', dice, () => {
      // Lo dice la copia que más sabe: si se ve la de otra compu, los de aquélla están con lo de su equipo.
      const deOtra = donde === 'pendientes' && soloVer?.deTodas && !$('#lista-de-equipo')?.hidden;
      const seccion = deOtra ? '#lista-de-equipo' : suya;
      // Sin papeles todavía, lo que sigue es prepararla.
      $(seccion)?.hidden ? irAPreparar() : irASeccion(seccion);
    });
  }
  if (donde === 'cuadre')
    return boton('liga ver', 'Ver el cuadre final', () => llevarA($('#firmar-cuadre')));
  if (soloVer) return false;
  if (donde === 'socio' && sinDespacho()) return botonLaFirmoYo('liga', 'La firmo yo', en);
  if (donde === 'socio' && !poneQuienFirma()) return nodo('span', 'nota', conMayuscula(LO_PONEN));
  const deOtro = donde === 'materialidad' && yaSeRecomendo() ? noLeToca(donde) : null;
  if (deOtro) return nodo('span', 'nota', deOtro.estado);
  if ((donde === 'socio' && sePoneArriba()) || (donde === 'materialidad' && yaSeRecomendo()))
    return boton('liga', 'Ver lo que espera de ti', () => llevarA($('#te-espera')));
  if (es(PEDIDOS, donde)) {
    const { boton: dice, texto: hace, ...suyo } = PEDIDOS[donde];
    // Cuáles son sólo se sabe aquí: el asistente no puede comprobar lo que alguien decidió.
    const cuales = ['alcance', 'anotar'].includes(donde) ? ` ${conMayuscula(texto)}.` : '';
    const pide = { ...suyo, pedido: `${suyo.pedido}${cuales}` };
    const toca = ['materialidad', 'anotar'].includes(donde) ? null : noLeToca('alcance');
    return botonPedir(dice, `para-fechar-${donde}`, {
      ...pide,
      clase: 'liga',
      pregunta: 'paraFechar',
      datos: { texto: hace },
      en,
      noLeToca: toca,
    });
  }
  // Una liga, como las otras salidas: ninguna importa más por ser la que se platica.
  return botonPlaticar('Antes de firmar', 'Lo que no deja fechar el informe', texto, 'liga');
}

export function renglonQueDetiene(una: Detiene): HTMLLIElement {
  const renglon = nodo('li', 'detiene');
  renglon.dataset.donde = una.donde ?? '';
  const dice = `${conMayuscula(una.texto)}: no se fecha antes.`;
  return con(renglon, nodo('span', 'renglon-largo entero', dice), resolver(una, renglon));
}
