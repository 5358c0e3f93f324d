// «Las reglas de tu despacho» y «Las frases de tu despacho», con lo que se cambia en cada una.

import {
  type Corrida,
  crearDice,
  type Escena,
  enLasDos,
  escribir,
  lee,
  pantalla,
  type Sufijo,
} from '../../../photo/escena.ts';
import { enSuParte } from '../../../photo/parte_cuenta.ts';
import { foto as lasReglas } from './principal/ejemplo.ts';

const REGLAS = 'Las reglas de tu despacho';
const FRASES = 'Las frases de tu despacho';
const PARAMETROS = '.parametros-despacho';
const PESOS = '.pesos-puntaje';
/**
 * Compares the written JSON, so the order of the keys counts as well as their values.
 */
const igual = (a: unknown, b: unknown) => JSON.stringify(a) === JSON.stringify(b);
const FRASE = '.frase-despacho:nth-child(2)';

/** Los que ya había puesto una socia, y lo que cambia de ellos quien los abre. */
const GLOBAL = { 'Utilidad antes de impuestos': [3, 7] };
/**
 * Poured over the example's rules with `Object.assign`, so it uses the same field names the cloud
 * data has.
 */
const PUESTOS = {
  parametros: {
    global: GLOBAL,
    ejecucion: { Bajo: [75, 85], Alto: [60, 65] },
    trivial: [3, 5],
    trivial_sobre: 'la global',
  },
  parametros_desde: '2026-11-05T10:00:00-06:00',
  parametros_quien: 'Ana Solís',
};
/**
 * What the example must hold after the form is saved. Ventas comes before the profit line and
 * `umbral_baja` goes last, because `igual` is sensitive to key order.
 */
const GUARDADOS = {
  ...PUESTOS.parametros,
  global: { Ventas: [0.5, 1], ...GLOBAL },
  umbral_baja: 10,
};
const RENGLONES = [
  'Global, sobre utilidad antes de impuestos: de 3 % a 7 %.',
  'Ejecución, con riesgo bajo: de 75 % a 85 % de la global.',
  'Ejecución, con riesgo alto: de 60 % a 65 % de la global.',
  'El trivial: de 3 % a 5 % de la global.',
];

/**
 * The function works on the page's document, so the selector reaches it as an argument instead of
 * being read from this module.
 */
const leerPorcentajes = ({ js }: Corrida) =>
  js(cual => {
    const bloque = document.querySelector(cual)!;
    // Hidden elements are left out, which lets the same reading serve with the form open or
    // closed: closed, it counts 0 fields.
    const seVen = (que: string) =>
      [...bloque.querySelectorAll<HTMLElement>(que)].filter(uno => uno.checkVisibility());
    return {
      renglones: seVen('.parametros-lista > li').map(uno => uno.textContent!),
      dePuesto: seVen('.detalle').map(uno => uno.textContent),
      botones: seVen(':scope > .bloque-botones button').map(uno => uno.textContent),
      campos: seVen('.parametros-forma input').length,
      sobre: seVen('.segmento button').map(uno => `${uno.textContent}:${uno.ariaChecked}`),
      pregunta: seVen('.pregunta-quita').length,
    };
  }, PARAMETROS);

/** Los porcentajes de la materialidad: se leen, se cambian ahí mismo y se guardan todos juntos. */
async function losPorcentajes(corrida: Corrida, sufijo: Sufijo): Promise<void> {
  const { js, clicEn } = corrida;
  const dice = crearDice('detalles');
  // The first two fields are the two ends of the first row, the one that ends up saved as Ventas.
  const poner = async (desde: string, hasta: string) => {
    await escribir(js, `${PARAMETROS} .campo:nth-of-type(1)`, desde);
    await escribir(js, `${PARAMETROS} .campo:nth-of-type(2)`, hasta);
  };
  const antes = await leerPorcentajes(corrida);
  dice(
    igual(antes.renglones, RENGLONES) &&
      antes.dePuesto.join() === 'Los puso Ana Solís el 5 de noviembre de 2026.' &&
      antes.botones.join() === 'Cambiarlos',
    `los porcentajes del despacho, una vez, con quién los puso y cuándo (${JSON.stringify(antes)})`,
  );

  // The child selector picks the block's own button and not one inside the form or the question.
  await clicEn(`${PARAMETROS} > .bloque-botones > .boton-vidrio`);
  const { campos, sobre } = await leerPorcentajes(corrida);
  dice(
    campos === 25 && sobre.join() === 'Sobre la global:true,Sobre la de ejecución:false',
    `“Cambiarlos” abre su forma ahí mismo (${campos} campos; ${sobre})`,
  );
  // A range the wrong way round, 1.5 to 0.5. The second number has a decimal comma, so this also
  // passes through the reading of commas.
  await poner('1.5', '0,5');
  await clicEn(`${PARAMETROS} [type="submit"]`);
  await pantalla(corrida, 'reglas-parametros', 'el “desde” es mayor que el “hasta”', sufijo);
  // The error message must be the only reaction: if the question appeared, the reversed range
  // could be confirmed.
  const { pregunta } = await leerPorcentajes(corrida);
  dice(pregunta === 0, 'un rango al revés no pregunta ni se guarda');

  await poner('0,5', '1');
  // This 10 is what adds the last line to the list checked at the end.
  await escribir(js, `${PARAMETROS} .parametros-baja .campo`, '10');
  await clicEn(`${PARAMETROS} [type="submit"]`);
  // Read before confirming, since the wording and the two buttons exist only while the question is
  // open.
  const seguro = await lee(js, `${PARAMETROS} .pregunta-quita`);
  dice(
    seguro?.texto.startsWith('¿Guardar los porcentajes de tu despacho?') &&
      seguro.botones.map(([texto]) => texto).join() === 'Cancelar,Guardarlos',
    `guardarlos pregunta antes (${seguro?.texto})`,
  );
  await pantalla(corrida, 'detalles-parametros-pregunta', '¿Guardar los porcentajes', sufijo);
  await clicEn(`${PARAMETROS} .pregunta-quita .boton-acento`);
  await pantalla(corrida, 'reglas-parametros-puestos', 'Guardados: las calculadoras', sufijo);
  // Zero visible fields shows the form closed by itself. The example's stored rules are compared
  // too, so a list that only looks right is not enough.
  const despues = await leerPorcentajes(corrida);
  dice(
    igual(lasReglas.politicas.parametros, GUARDADOS) &&
      despues.campos === 0 &&
      igual(despues.renglones, [
        'Global, sobre ventas: de 0.5 % a 1 %.',
        ...RENGLONES,
        'Una baja de la global que pide revisar la ejecución: 10 % o más.',
      ]),
    `se guardan todos juntos y se ven como quedaron (${JSON.stringify(despues.renglones)})`,
  );
}

/** Cómo funciona la prueba de pólizas: las que se suman y las que cambian de lugar. */
async function comoSeEscogen({ js, clicEn, aire, controles, foto }: Corrida): Promise<void> {
  const REGLA = '.regla-despacho:nth-of-type(3)';
  await clicEn(`${REGLA} summary`);
  // The paragraphs are checked by position: the second says the rest is chosen better without
  // adding more, the third that the closing ones are added.
  const parrafos = await js(
    cual => [...document.querySelectorAll(`${cual} .como-cuerpo p`)].map(uno => uno.textContent!),
    REGLA,
  );
  crearDice('senales')(
    parrafos[1]?.includes('no se revisan más pólizas, se escogen mejor') &&
      parrafos[2]?.startsWith(
        'Las del cierre sí se suman: las registradas después de cerrar el ejercicio y los ajustes de sus últimos días',
      ) &&
      parrafos[2].includes('no gasta de tu límite de Claude'),
    `“¿Cómo funciona?” de la regla de las pólizas: las del cierre se suman y lo demás sigue igual (${parrafos.join(' ')})`,
  );
  // Brought to the centre first, so the opened explanation is in view for the checks and the
  // picture that follow.
  await js(cual => document.querySelector(cual)!.scrollIntoView({ block: 'center' }), REGLA);
  await aire('cómo funciona la prueba de pólizas, con las del cierre');
  await controles('cómo funciona la prueba de pólizas, con las del cierre');
  await foto('senales-reglas-polizas-como');
}

export const reglas: Escena = {
  nombre: 'reglas',
  abierta: true,
  async tomar(corrida) {
    const dice = crearDice('reglas');
    const { app, clicEn } = corrida;
    await enLasDos(corrida, sufijo => {
      // Each pass starts by laying these percentages over the default rules, where only the policy
      // filters are on; hence '1 de 3 prendidas'.
      Object.assign(lasReglas.politicas, PUESTOS);
      return enSuParte(corrida, REGLAS, '1 de 3 prendidas', async () => {
        await pantalla(corrida, 'reglas', 'El socio aprueba la planeación', sufijo);
        await clicEn('.regla-despacho input');
        await pantalla(corrida, 'reglas-prender', '¿Prender esta regla del despacho?', sufijo);
        await clicEn('.regla-despacho .pregunta-quita .boton-acento');

        await losPorcentajes(corrida, sufijo);

        await clicEn(`${PESOS} > .bloque-botones > .boton-vidrio`);
        await pantalla(corrida, 'reglas-pesos', 'Desde cuántos puntos es de puntaje alto', sufijo);
        // One step up from 40 gives 45. Only what differs from the shipped score is saved, so the
        // result is {"alto":45} with no weights.
        await clicEn(`${PESOS} [aria-label="5 más"]`);
        await clicEn(`${PESOS} [type="submit"]`);
        await clicEn(`${PESOS} .pregunta-quita .boton-acento`);
        await pantalla(corrida, 'reglas-pesos-puestos', 'Guardados: cada auditoría', sufijo);
        // Taken from `lasReglas` only now, because every save in the example replaces the
        // `politicas` object.
        const { aprobar_planeacion, puntaje } = lasReglas.politicas;
        const quedo = JSON.stringify([aprobar_planeacion, puntaje]);
        dice(quedo === '[true,{"alto":45}]', `queda ${quedo}`);
        // Without this the next pass would open with two rules on and its title would not match.
        lasReglas.comoSiempre();
      });
    });
    await enLasDos(corrida, sufijo =>
      enSuParte(corrida, FRASES, 'Las de Varemo', async () => {
        await pantalla(corrida, 'frases', 'Conclusión sin hallazgos', sufijo);
        await clicEn(`${FRASE} .boton-vidrio`);
        // No field is named: the keys go to the window and land wherever opening the phrase left
        // the focus.
        await app.ventana.escribir('Para 2026, ');
        await clicEn(`${FRASE} .pregunta-quita .boton-acento`);
        await pantalla(corrida, 'frases-cambiar', 'Sin cifras ni datos de un cliente', sufijo);
      }),
    );
    // The percentages went away with the reset above, so they are set again for the view of
    // someone who can only read.
    Object.assign(lasReglas.politicas, PUESTOS);
    await enSuParte(
      corrida,
      REGLAS,
      'Las cambian el titular de la licencia o un socio.',
      async () => {
        await pantalla(corrida, 'reglas-de-todos', 'La prueba de pólizas con filtros');
        const { renglones, botones, campos } = await leerPorcentajes(corrida);
        // The same lines must appear as for those who can change them, with neither buttons nor
        // fields: both counts add up to 0.
        crearDice('detalles')(
          igual(renglones, RENGLONES) && botones.length + campos === 0,
          `quien no los cambia los ve, sin “Cambiarlos” (${JSON.stringify([renglones, botones])})`,
        );
        await comoSeEscogen(corrida);
      },
      'auxiliar',
    );
    // Leaves the shared example at its defaults for whoever uses it next.
    lasReglas.comoSiempre();
  },
};
