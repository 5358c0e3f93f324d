// «Antes de firmar» con las cuentas importantes y lo que no deja fechar el informe, y «La carta del año pasado».

import { preguntaAlPicar } from '../../../photo/antes.ts';
import { FIRMA } from '../../../photo/ejemplo_firma.ts';
import { aLaDerecha } from '../../../photo/escena.ts';
import { enLasDos, type Marco, recorrido } from '../../../photo/marco.ts';
import { ACABA } from '../../asistente/sesiones/comun/ejemplo.ts';
import type { MensajePorMandar } from '../../asistente/sesiones/comun/registros.ts';
import { ejemplo, ejemploSinVisitas } from '../cobertura/comun/ejemplo.ts';
import { verCobertura } from '../cobertura/comun/ver.ts';

const igual = (a: unknown, b: unknown) => JSON.stringify(a) === JSON.stringify(b);
const PRELIMINAR = '#firmar-filas .boton-acento';

/** Lo demás de la sección tiene sus propias escenas. */
const SOLA = {
  marcha: null,
  auditable: null,
  experto: null,
  cuadre: null,
  cierre: null,
  litigios: null,
  excelencia: null,
  revelaciones: null,
  evidencia: null,
};
const con = (cobertura: object) => ({ ...SOLA, cobertura: verCobertura({ cobertura }) });

/** Con un papel de la preliminar por hacer. */
function conPorHacer() {
  const suya = ejemplo();
  const papeles = suya.cuentas[2]!.papeles;
  papeles.push({ papel: 'Corte de ventas', texto: 'sin terminar, falta hacerlo' });
  return suya;
}

/** Lo que se pide dice «Pedido» sólo mientras alguien lo atiende, y lo que se detiene no se retoma solo. */
async function pedirla(marco: Marco): Promise<void> {
  const { js, app, clicEn, hasta, lee, revisa, foto } = marco;
  const dice = marco.crearDice('t');
  const REVISARLA = '#carta-filas [data-pide]';
  const PREGUNTA = '#carta-filas .pregunta-quita';
  const mandados = () => js('mandadosEnFoto') as Promise<MensajePorMandar[]>;
  const rotulo = (texto: string) =>
    hasta(`document.querySelector('${REVISARLA}').textContent === '${texto}'`, 5000);
  const pasa = (...eventos: object[]) =>
    js(lista => {
      for (const uno of lista) window.alEventoChat(uno as never);
    }, eventos);
  const detenida = { ...ACABA, subtype: 'error_during_execution' };

  // Con su sesión abierta, lo que se pide sí le llega.
  await js(() => window.probarChat('¿Cómo vamos?'));
  await pasa(ACABA);
  await preguntaAlPicar(marco, REVISARLA, PREGUNTA, 'Revisarla');
  await revisa('pedir que se revise una observación');
  await foto('carta-revisar');
  await app.ventana.tecla('Enter');
  dice(
    (await hasta(`!document.querySelector('${PREGUNTA}')`)) && (await mandados()).length === 1,
    'Enter en una pregunta recién abierta cae en “Cancelar”: no sale nada',
  );

  const pide = async () => {
    await clicEn(REVISARLA);
    await clicEn(`${PREGUNTA} .boton-acento`);
    return rotulo('Pedido');
  };
  const pedida = await pide();
  const [, suya, ...otras] = await mandados();
  dice(
    pedida &&
      otras.length === 0 &&
      (await js<boolean>(`document.querySelector('${REVISARLA}').disabled`)),
    `al confirmarla sale un solo mensaje, y mientras se atiende dice “Pedido” (${suya?.visible})`,
  );
  await clicEn('#enviar');
  await pasa(detenida);
  dice(await rotulo('Revisarla'), 'si se detiene, se puede volver a pedir');

  const escribe = async (texto: string) => {
    const antes = (await mandados()).length;
    await clicEn('#entrada-chat');
    await app.ventana.escribir(texto);
    await app.ventana.tecla('Enter');
    await hasta(`mandadosEnFoto.length > ${antes}`);
    await pasa(ACABA);
    return (await mandados()).at(-1)!;
  };
  const { texto: primero = '', visible } = await escribe('¿Cómo va bancos?');
  const AVISO = `[Aviso de Varemo, de parte de la persona] Lo que pidió antes (“${suya?.visible}”) lo detuvo: no lo retomes ni actúes sobre ello, salvo que te lo vuelva a pedir.`;
  dice(
    primero.startsWith(AVISO) &&
      primero.endsWith('¿Cómo va bancos?') &&
      visible === '¿Cómo va bancos?' &&
      !(await lee('#mensajes'))?.texto.includes('Aviso de Varemo'),
    `lo siguiente que se le dice lleva, sólo para él, que aquello se detuvo (${primero.slice(0, 130)})`,
  );
  const segundo = await escribe('¿Y caja?');
  dice(segundo.texto === '¿Y caja?', `y se le dice una vez (${segundo.texto})`);

  const otraVez = await pide();
  await pasa({ type: 'varemo_fin' });
  dice(
    otraVez && (await rotulo('Revisarla')),
    'si su sesión se cierra a medias, también se puede volver a pedir',
  );
}

export const firmar = recorrido({ nombre: 'firmar' }, async marco => {
  const { js, dice, panel, clicEn, hasta, lee, revisa, foto } = marco;
  const traer = (donde: string, block: 'start' | 'center' = 'start') =>
    js((cual, a) => document.querySelector(cual)!.scrollIntoView({ block: a }), donde, block);
  const filas = (donde: string) =>
    js(
      cual =>
        [...document.querySelectorAll(`${cual} > .fila-lista`)].map(una =>
          ['.nombre-papel', '.chip'].map(que => una.querySelector(que)?.textContent ?? ''),
        ),
      donde,
    );
  /** Los botones principales de la sección. */
  const principales = async () =>
    (await lee('#lista-firmar'))!.botones.flatMap(([texto, clase]) =>
      clase === 'principal' ? [texto] : [],
    );

  await panel(con(ejemplo()));
  await clicEn('#lista-firmar .plegable-boton');
  const resumen = await lee('#firmar-resumen');
  const cuentas = await filas('#firmar-filas');
  dice(
    resumen?.texto === '1 de 3 cuentas importantes tiene todo el año cubierto; 2 con hueco.' &&
      igual(cuentas, [
        ['1105 Bancos', 'Con hueco'],
        ['1201 Clientes', 'Cubierta'],
        ['4100 Ventas', 'Con hueco'],
      ]),
    `“Antes de firmar”: cada cuenta importante, cubierta o con su hueco (${cuentas.map(una => una.join(': ')).join('; ')})`,
  );
  const ventas = await lee('#firmar-filas > :nth-child(3)');
  dice(
    ventas?.texto.includes('Falta que lo apruebe una persona: Conciliación de ingresos') &&
      ventas.texto.includes('(falta que lo apruebe una persona)'),
    '🔒 lo terminado sin que lo apruebe una persona no cubre: “falta que lo apruebe una persona”',
  );
  const socio = await lee('#firmar-socio');
  const negrita = await lee('#firmar-socio strong');
  dice(
    socio?.texto.startsWith(
      'Para el socio que firma: una corrección lo espera (el informe no se fecha antes); una entró con su fundamento y pesa; de una que entró con su fundamento falta saber cuánto',
    ) && negrita?.texto === 'Para el socio que firma:',
    `y lo que tiene que ver el socio que firma: lo que lo espera, lo que entró con su fundamento y pesa, y lo que no tiene monto (${socio?.texto})`,
  );
  const mas = await js(() =>
    [...document.querySelectorAll('#firmar-mas > *')].map(uno => uno.textContent!),
  );
  dice(
    mas.length === 3 &&
      mas[0]!.includes(
        'independencia de 2026 (NIA 220 Revisada, párrafo 21): no se fecha antes.',
      ) &&
      mas[1]!.startsWith('1 confirmación llegó por medio de la empresa') &&
      mas[2]!.includes('sin decir cuáles ni quién'),
    `y lo demás antes de fecharlo: lo que lo detiene (la independencia) y lo que sólo se avisa (${mas.join(' ')})`,
  );
  dice(igual(await principales(), ['Copiar']), 'con las visitas, lo principal es “Copiar”');
  const orilla = await aLaDerecha(marco, '#firmar-word');
  const juntos = await js(() => {
    const [copiar, word, resumen] = ['#firmar-copiar', '#firmar-word', '#firmar-resumen'].map(
      cual => document.querySelector(cual)!.getBoundingClientRect(),
    );
    const centro = ({ top, bottom }: DOMRect) => (top + bottom) / 2;
    return (
      Math.abs(centro(copiar!) - centro(word!)) < 1.5 &&
      copiar!.right <= word!.left &&
      copiar!.top >= resumen!.bottom
    );
  });
  marco.crearDice('v')(
    orilla !== null && Math.abs(orilla) <= 2 && juntos,
    `sus botones van juntos, abajo a la derecha (a ${orilla} px de la orilla)`,
  );
  await enLasDos(marco, async sufijo => {
    await traer('#lista-firmar');
    await revisa(`«Antes de firmar»${sufijo}`);
    await foto(`antes-de-firmar${sufijo}`);
    await traer('#firmar-llevar', 'center');
    await foto(`antes-de-firmar-impide${sufijo}`);
  });

  await panel(con(conPorHacer()));
  await clicEn(PRELIMINAR);
  const preliminar = await lee('#firmar-filas .pregunta-quita');
  dice(
    preliminar?.texto.includes('Haz lo de la preliminar de 4100 Ventas.'),
    `lo que falta de la preliminar se pide desde su cuenta: ${preliminar?.texto.slice(0, 60)}…`,
  );
  await foto('firmar-preliminar');

  await panel(con(ejemploSinVisitas()));
  const sinVisitas = await lee('#firmar-resumen');
  dice(
    (await lee('#firmar-visitas'))?.texto === 'Decidir las visitas' &&
      igual(await principales(), ['Decidir las visitas']) &&
      !/\.py|`/.test(sinVisitas!.texto) &&
      sinVisitas!.texto.includes('al preparar la auditoría'),
    `sin las visitas decididas: dice que se deciden al preparar la auditoría, sin nombres de programas, y lo principal es “Decidir las visitas” (${sinVisitas?.texto})`,
  );
  await traer('#lista-firmar');
  await revisa('«Antes de firmar», sin las visitas');
  await foto('antes-de-firmar-sin-visitas');
  await clicEn('#firmar-visitas');
  const pide = await lee('#lista-firmar .pregunta-quita');
  dice(
    pide?.texto.includes('Decide las visitas de la auditoría.'),
    `“Decidir las visitas” se lo pide al asistente, y antes lo dice (${pide?.texto.slice(0, 80)}…)`,
  );
  await js('cerrarTodo()');
  await panel(FIRMA);
  await clicEn('#lista-firmar .plegable-boton');
  const llaman = await js(() =>
    [...document.querySelectorAll('#lista-firmar .boton-acento')]
      // Los riesgos están varias pantallas abajo, y ahí llama lo que se decide.
      .filter(uno => !uno.closest('#firmar-riesgos'))
      .filter(uno => uno.checkVisibility() && getComputedStyle(uno).color === 'rgb(255, 255, 255)')
      .map(uno => uno.textContent),
  );
  dice(
    igual(llaman, ['Copiar']),
    `con todo lo de la sección a la vista, un solo botón va lleno (${llaman})`,
  );
  await js('cerrarTodo()');
  // Sin saber qué se pidió, nada se le pide solo al asistente.
  await panel({ ...con(ejemplo()), calificarPedidas: undefined });

  await clicEn('#lista-carta .plegable-boton');
  const carta = await lee('#lista-carta');
  const observaciones = await filas('#carta-filas');
  dice(
    (await lee('#cuenta-carta'))?.texto === '1/3' &&
      (await lee('#carta-resumen'))?.texto.startsWith(
        'De las 3 observaciones de la carta del año pasado',
      ) &&
      igual(observaciones, [
        ['Conciliaciones bancarias sin firma de revisión', 'Corregida'],
        ['Sin estimación de cuentas incobrables', 'Sigue igual'],
        ['Inventario físico sin instructivo', 'Por revisar'],
      ]) &&
      carta?.texto.includes('indicador de deficiencia significativa (NIA 265, A7)'),
    `“La carta del año pasado”: qué corrigió el cliente y qué sigue igual, y lo que sigue, para la carta nueva (${observaciones.map(([, chip]) => chip).join(', ')})`,
  );
  const etiquetas = await js(() => [
    ...new Set(
      [...document.querySelectorAll('#carta-filas :is(.nota-papel, .detalle-trabaja) strong')].map(
        una => una.textContent,
      ),
    ),
  ]);
  dice(
    igual(etiquetas, ['Se observó:', 'Este año:', 'Para la carta nueva:']),
    `sus etiquetas, en negritas (${etiquetas.join(' ')})`,
  );
  await enLasDos(marco, async sufijo => {
    await traer('#lista-carta');
    await revisa(`«La carta del año pasado»${sufijo}`);
    await foto(`carta-anterior${sufijo}`);
  });
  await clicEn('#carta-copiar');
  dice(
    await hasta(`document.querySelector('#carta-mensaje').textContent === 'Copiado.'`, 5000),
    '“Copiar” el seguimiento de la carta, con formato',
  );
  await pedirla(marco);
});
