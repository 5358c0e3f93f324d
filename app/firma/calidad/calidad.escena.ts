// «La calidad del encargo»: el socio que firma decide si lleva revisión, quien la revisa la termina, y lo mismo desde una
// copia.

import { COPIA } from '../../../photo/ejemplo_copia.ts';
import { CORRECCIONES } from '../../../photo/ejemplo_correcciones.ts';
import { PANEL } from '../../../photo/ejemplo_panel.ts';
import { type Corrida, crearDice, type Escena, enLasDos, pantalla } from '../../../photo/escena.ts';
import { DE_FUERA, SIN_DESPACHO } from '../../cimientos/nube/comun/derechos.ts';
import { yoDe } from '../../cimientos/nube/comun/yo.ts';
import { foto as delPanel } from '../../cimientos/panel/principal/ejemplo.ts';
import type { Decision } from '../../distancia/decisiones/comun/registros.ts';
import { foto as lasDecisiones } from '../../distancia/decisiones/principal/ejemplo.ts';
import { ejemploCalidad, ejemploRevisor } from './comun/ejemplo.ts';
import { calidadParaVer } from './comun/ver.ts';
import { foto as losSocios } from './principal/ejemplo.ts';

const TITULO = '[data-seccion="calidad"] .plegable-boton';
const REVISION = '.calidad-revision';
const EQUIPO = `${REVISION} + *`;

type Momento = NonNullable<Parameters<typeof ejemploCalidad>[0]>;

const comoVa = (momento: Momento, revisados = 0) =>
  calidadParaVer({ ...ejemploCalidad(momento), ...ejemploRevisor(revisados) });

/** Con todas sus tarjetas: el despacho pide aprobar la planeación, y el socio la firma desde hace ocho años. */
const CON_TODO = calidadParaVer({
  ...ejemploCalidad('en_revision', {
    politica: true,
    vigente: false,
    cambio: true,
    falta: [],
    programa: 34,
    aprobada: { quien: 'Julián Ortega', fecha: '2026-10-21' },
    materialidad: { global: 1_250_000, ejecucion: 937_500 },
    riesgos: ['R1', 'R2', 'RN1'],
  }),
  ...ejemploRevisor(4, 'cambio', 8, 'una'),
});

/** Como lo ve el socio que firma, o quien la revisa. */
const de = (personaId: string) => ({
  correcciones: { ...CORRECCIONES, yo: { ...CORRECCIONES.yo!, personaId } },
});
const FIRMA = de('p1');
const REVISA = de('titular');

/** Quien trabaja por su cuenta, y la revisa alguien de fuera. */
const SOLO = {
  correcciones: { ...CORRECCIONES, yo: { ...CORRECCIONES.yo!, ...yoDe({ sinNube: true })! } },
};
function deSuPropia(momento: Momento) {
  const suya = comoVa(momento)!;
  return {
    ...suya,
    socioFirma: { personaId: SIN_DESPACHO, nombre: 'Julián Ortega' },
    decision: suya.decision && {
      ...suya.decision,
      revisor: { personaId: DE_FUERA, nombre: 'Rosa Peña' },
    },
  };
}

const YA_MANDADA: Decision = {
  id: 'd'.repeat(32),
  tipo: 'calidad_decidir',
  objeto: { lleva: 'si' },
  empresa: COPIA.soloVer.empresa,
  compu: COPIA.soloVer.compu,
  ejercicio: '2026',
  estado: 'por_aplicar',
  decidida: '2026-10-21T16:00:00Z',
};

/** Los de un despacho grande. */
const SOCIOS = [
  ...losSocios.socios,
  { id: 'p8', nombre: 'María del Carmen Villaseñor Etcheverry de la Garza' },
  { id: 'p9', nombre: 'José Antonio Iturriaga' },
];

const PASTILLA_LARGA = 'Varemo no la propone todavía para esta auditoría';

/** Las que acompañan a la revisión, por su lugar. */
const TARJETAS = [
  ['familiaridad', 1, 'Lo normal es que rote el socio'],
  ['puntos', 3, 'conviene verlo otra vez'],
  ['planeacion', 4, 'Cambió desde que Julián Ortega la aprobó'],
  ['juntas', 6, 'Un rato con el equipo'],
] as const;

const dice = crearDice('arreglos4d');

/** Cómo está «Decidir» en la tarjeta de la revisión, y si dice que ya se mandó. */
const suDecision = ({ js }: Corrida) =>
  js(cual => {
    const tarjeta = document.querySelector(`#calidad-filas ${cual}`)!;
    const boton = [...tarjeta.querySelectorAll<HTMLElement>('.bloque-botones button')].find(uno =>
      ['Decidir', 'Cambiar la decisión'].includes(uno.textContent!),
    );
    const mandado = tarjeta.querySelector('.calidad-mandado')?.textContent ?? '';
    return boton && { apagado: boton.ariaDisabled, porque: boton.title, mandado };
  }, REVISION);

export const calidad: Escena = {
  nombre: 'calidad',
  abierta: true,
  async tomar(corrida) {
    const { js, clicEn } = corrida;
    const { socios } = losSocios;
    losSocios.socios = SOCIOS;
    const ver = async (momento: Momento, quien: typeof FIRMA, revisados = 0) => {
      delPanel.visor = { ...PANEL, ...quien, calidad: comoVa(momento, revisados) };
      await js('varemo.visor().then(pintarVisor)');
    };
    const acercar = (cual: string) =>
      js(lugar => document.querySelector(lugar)!.scrollIntoView({ block: 'start' }), cual);
    const cancelar = () => clicEn(`${REVISION} .pregunta-quita .boton-texto`);
    await enLasDos(corrida, async sufijo => {
      await ver('por_decidir', FIRMA);
      await acercar('#te-espera');
      await pantalla(corrida, 'calidad-espera', 'Varemo propone que la lleve', sufijo);
      await clicEn(TITULO);
      await acercar('#lista-calidad');
      await pantalla(corrida, 'calidad', 'Lo decides tú, como socio que firma', sufijo);
      await clicEn(`${REVISION} .boton-acento`);
      await clicEn(`${REVISION} [data-valor="si"]`);
      await pantalla(corrida, 'calidad-decidir', 'Quién la revisa:', sufijo);
      await cancelar();
      await clicEn(`${EQUIPO} .bloque-botones > :nth-child(2)`);
      await pantalla(corrida, 'calidad-quien-firma', 'Quién la firma ahora:', sufijo);
      await clicEn(`${EQUIPO} .pregunta-quita .boton-texto`);
      await ver('en_revision', REVISA, 3);
      await acercar(REVISION);
      await pantalla(corrida, 'calidad-revisas', 'La revisas tú', sufijo);
      await clicEn(`${REVISION} .boton-acento`);
      await pantalla(corrida, 'calidad-terminar', 'no tiene vuelta atrás', sufijo);
      await cancelar();
      delPanel.visor = { ...PANEL, ...SOLO, calidad: deSuPropia('por_decidir') };
      await js('varemo.visor().then(pintarVisor)');
      await clicEn(`${REVISION} .boton-acento`);
      await clicEn(`${REVISION} [data-valor="si"]`);
      await pantalla(corrida, 'calidad-de-fuera', 'Alguien que no trabaje en', sufijo);
      await cancelar();
      delPanel.visor = { ...PANEL, ...SOLO, calidad: deSuPropia('en_revision') };
      await js('varemo.visor().then(pintarVisor)');
      await clicEn(`${REVISION} .boton-acento`);
      await pantalla(corrida, 'calidad-de-fuera-termina', '¿Rosa Peña terminó', sufijo);
      await cancelar();
      delPanel.visor = { ...PANEL, ...FIRMA, calidad: CON_TODO };
      await js('varemo.visor().then(pintarVisor)');
      await acercar('#lista-calidad');
      for (const [nombre, clave, dice] of TARJETAS) {
        await acercar(`#calidad-filas > :nth-child(${clave})`);
        await pantalla(corrida, `calidad-${nombre}`, dice, sufijo);
      }
      await js(registro => window.pintarVisor(registro), {
        ...COPIA,
        ...FIRMA,
        calidad: comoVa('por_decidir'),
      });
      await clicEn(TITULO);
      await acercar('#lista-calidad');
      await pantalla(corrida, 'calidad-copia', 'Lo decides tú', sufijo);
      const libre = await suDecision(corrida);
      dice(
        libre?.apagado === null && !libre.mandado,
        `sin nada mandado, “Decidir” sigue prendido (${JSON.stringify(libre)})`,
      );
      lasDecisiones.decisiones = { decisiones: [YA_MANDADA] };
      await js('refrescarDecisiones(true)');
      await acercar(REVISION);
      await pantalla(corrida, 'calidad-mandada', 'en cuanto la reciba', sufijo);
      const mandada = await suDecision(corrida);
      dice(
        mandada?.apagado === 'true' &&
          mandada.porque.includes('Ya mandaste tu decisión') &&
          /^Mandado: (?:La compu de|Se aplica cuando se prenda)/.test(mandada.mandado),
        `en la copia, “Decidir” ya mandado se ve apagado y dice por qué, y su tarjeta dice “Mandado: …” aunque pase el aviso (${JSON.stringify(mandada)})`,
      );
      lasDecisiones.decisiones = null;
      await js('refrescarDecisiones(true)');
      await clicEn(TITULO);
      await js('dejarDespacho()');
    });
    await ver('terminada', FIRMA, 9);
    await clicEn(TITULO);
    await acercar('#lista-calidad');
    await pantalla(corrida, 'calidad-terminada', 'Su conclusión');
    await ver('no_lleva', FIRMA);
    await pantalla(corrida, 'calidad-no-lleva', 'Varemo la proponía');
    await clicEn(TITULO);
    delPanel.visor = {
      ...PANEL,
      ...FIRMA,
      calidad: { ...comoVa('no_lleva')!, chip: PASTILLA_LARGA },
    };
    await js('varemo.visor().then(pintarVisor)');
    await acercar('#lista-calidad');
    const titulo = await js(() => {
      const seccion = document.querySelector('#lista-calidad')!;
      const [nombre, pastilla, flecha] = [
        '.plegable-nombre',
        '#cuenta-calidad',
        '.plegable-boton .flecha',
      ].map(cual => seccion.querySelector(cual)!);
      const renglones = document.createRange();
      renglones.selectNodeContents(nombre!);
      const cajas = [...renglones.getClientRects()].filter(({ width }) => width > 0);
      const centro = ({ top, bottom }: DOMRect) => (top + bottom) / 2;
      return {
        renglones: new Set(cajas.map(({ top }) => Math.round(top))).size,
        seSale: Math.round(
          pastilla!.getBoundingClientRect().right - seccion.getBoundingClientRect().right,
        ),
        flecha: Math.round(Math.abs(centro(flecha!.getBoundingClientRect()) - centro(cajas[0]!))),
      };
    });
    crearDice('forma2')(
      titulo.renglones === 1 && titulo.seSale <= 0 && titulo.flecha <= 3,
      `un título con su pastilla larga: el nombre entero, la pastilla dentro y la flecha en el renglón del nombre ${JSON.stringify(titulo)}`,
    );
    await pantalla(corrida, 'forma2-titulo-con-pastilla', PASTILLA_LARGA);
    losSocios.socios = socios;
    delPanel.visor = null;
  },
};
