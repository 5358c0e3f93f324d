// Lo que se pica en las tarjetas que acompañan a la revisión de calidad, y cómo las ven quien no decide y quien mira una copia.

import { COPIA } from '../../../photo/ejemplo_copia.ts';
import { CORRECCIONES } from '../../../photo/ejemplo_correcciones.ts';
import { PANEL } from '../../../photo/ejemplo_panel.ts';
import { crearDice, type Escena, enLasDos, lee, pantalla } from '../../../photo/escena.ts';
import { foto as delPanel } from '../../cimientos/panel/principal/ejemplo.ts';
import type { Decision } from '../../distancia/decisiones/comun/registros.ts';
import { foto as lasDecisiones } from '../../distancia/decisiones/principal/ejemplo.ts';
import { ejemploCalidad, ejemploRevisor } from './comun/ejemplo.ts';
import { calidadParaVer } from './comun/ver.ts';

const TITULO = '[data-seccion="calidad"] .plegable-boton';
/**
 * Rows are counted from 1, as nth-child does, so `fila(3)` points at the third child of the list.
 * Adding or moving a card there shifts what each constant below points at.
 */
const fila = (cual: number) => `#calidad-filas > :nth-child(${cual})`;
/**
 * Position 2 is left out because this scene doesn't touch that row. The cast tells the type
 * checker that mapping five numbers yields exactly five strings, which a plain `string[]` would
 * not promise.
 */
const [FAMILIARIDAD, PUNTOS, PLANEACION, EQUIPO, JUNTAS] = [1, 3, 4, 5, 6].map(fila) as [
  ...[string, string, string, string, string],
];

/**
 * Written in the raw shape that `calidadParaVer` reads, not in the shape of the view: `riesgos` is
 * a list whose length is taken, so three empty objects become 3, while `programa` is already a
 * number and stays 48.
 */
const PIDE_APROBARLA = {
  politica: true,
  vigente: false,
  cambio: false,
  falta: [],
  aprobada: null,
  materialidad: { global: 12_500_000.4, ejecucion: 9_375_000 },
  riesgos: [{}, {}, {}],
  programa: 48,
  huella: 'planeacion',
};

/**
 * The reviewer's fields are spread last, so they win over the same keys of the base example.
 * Passing the result through `calidadParaVer` gives the cards the shape they normally receive.
 */
const calidad = (...revisor: Parameters<typeof ejemploRevisor>) =>
  calidadParaVer({
    ...ejemploCalidad('en_revision', PIDE_APROBARLA),
    ...ejemploRevisor(...revisor),
  });

/** Como lo ve el socio que firma, quien la revisa o alguien del equipo. */
const de = (personaId: string) => ({
  correcciones: { ...CORRECCIONES, yo: { ...CORRECCIONES.yo!, personaId } },
});
const FIRMA = de('p1');
const REVISA = de('titular');
const AUXILIAR = de('p7');

/**
 * Company and computer come from the copy's own `soloVer`, so the decision belongs to the copy
 * painted just before it is listed.
 */
const YA_MANDADA: Decision = {
  id: 'd'.repeat(32),
  tipo: 'aprobar_planeacion',
  objeto: {},
  empresa: COPIA.soloVer.empresa,
  compu: COPIA.soloVer.compu,
  ejercicio: '2026',
  estado: 'por_aplicar',
  decidida: '2026-10-21T16:00:00Z',
};

export const encargo: Escena = {
  nombre: 'encargo',
  abierta: true,
  async tomar(corrida) {
    const { js, clicEn } = corrida;
    // Leaves the record in the panel example and then has the page ask for it again. The default
    // quality is built anew on each call; only the auxiliary's turn passes another.
    const ver = async (quien: typeof FIRMA, suya = calidad(3, 'falta', 8)) => {
      delPanel.visor = { ...PANEL, ...quien, calidad: suya };
      await js('varemo.visor().then(pintarVisor)');
    };
    const acercar = (cual: string) =>
      js(lugar => document.querySelector(lugar)!.scrollIntoView({ block: 'start' }), cual);
    const cancelar = (cual: string) => clicEn(`${cual} .pregunta-quita .boton-texto`);
    await enLasDos(corrida, async sufijo => {
      const foto = async (cual: string, nombre: string, dice: string) => {
        await acercar(cual);
        await pantalla(corrida, `encargo-${nombre}`, dice, sufijo);
      };
      await ver(FIRMA);
      await clicEn(TITULO);
      await clicEn(`${FAMILIARIDAD} .boton-acento`);
      await foto('.calidad-elegir', 'rotar', 'Elige al socio que la firma desde ahora');
      await clicEn(`${FAMILIARIDAD} .calidad-elegir .boton-vidrio`);
      await foto(
        `${FAMILIARIDAD} .pregunta-quita`,
        'rotar-pregunta',
        'deja de firmarla después de 8 años',
      );
      // The question is cancelled first and the chooser after it, so this row is back to its
      // buttons before the next card is opened.
      await cancelar(FAMILIARIDAD);
      await clicEn(`${FAMILIARIDAD} .calidad-elegir .boton-texto`);
      await clicEn(`${EQUIPO} .boton-acento`);
      await foto(`${EQUIPO} .pregunta-quita`, 'equipo', '¿Desde qué año firmas esta empresa?');
      await cancelar(EQUIPO);
      await clicEn(`${JUNTAS} .boton-acento`);
      await foto(`${JUNTAS} .pregunta-quita`, 'juntas', 'Unas líneas bastan');
      await cancelar(JUNTAS);
      await ver(REVISA);
      // The “Platicarlo” button shares the glass style, so it is excluded by class to leave the
      // one that marks the point.
      await clicEn(`${PUNTOS} .fila-lista:nth-child(4) .boton-vidrio:not(.platicar-tarjeta)`);
      await foto(`${PUNTOS} .fila-lista:nth-child(4)`, 'punto', '¿Revisaste');
      await cancelar(PUNTOS);
      await ver(AUXILIAR, calidad(9, 'cambio', 8, 'una'));
      await foto(FAMILIARIDAD, 'auxiliar', 'Si no rota, lo decide');
      await foto(JUNTAS, 'minuta', 'Ana vio dos facturas');
      // A copy is painted directly, without going through the panel example. `FIRMA` is spread
      // after `COPIA`, so its `correcciones` replace the copy's and the viewer is the signing
      // partner.
      await js(registro => window.pintarVisor(registro), {
        ...COPIA,
        ...FIRMA,
        calidad: calidad(3, 'falta', 8),
      });
      await clicEn(TITULO);
      await foto(FAMILIARIDAD, 'copia', 'Para rotar:');
      const suya = await lee(js, FAMILIARIDAD);
      crearDice('arreglos4d')(
        /Para rotar: la compu de .* cambia quién la firma, con “Cambiar quién firma”\./i.test(
          suya?.texto ?? '',
        ) &&
          suya?.texto.includes('Si no rota: decide aquí abajo, en “Revisión de calidad”') &&
          suya.botones.some(([texto]) => texto === 'Que la revise otro'),
        `en la copia, «Muchos años con el mismo socio» dice quién la rota y qué sigue, con su salida (${JSON.stringify(suya)})`,
      );
      // The page reads decisions only when refreshed, so each change here is followed by a
      // refresh. Setting it back to null and refreshing again keeps the sent decision out of
      // whatever is photographed next.
      lasDecisiones.decisiones = { decisiones: [YA_MANDADA] };
      await js('refrescarDecisiones(true)');
      await foto(PLANEACION, 'mandada', 'A distancia');
      lasDecisiones.decisiones = null;
      await js('refrescarDecisiones(true)');
      await js('dejarDespacho()');
    });
    // The example is a shared module object; clearing it hands the panel back without this scene's
    // record.
    delPanel.visor = null;
  },
};
