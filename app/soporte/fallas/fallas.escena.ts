// Lo que falló y la aplicación contó sola: la tarjeta de cada falla, lo que se mandó por ella y, en «Mientras no
// estabas», la que halló el asistente.

import { conSuAviso, elCorreo } from '../../../photo/ayuda.ts';
import { pantalla } from '../../../photo/escena.ts';
import { enLasDos, type Marco, recorrido } from '../../../photo/marco.ts';
import type { Envio } from '../../cimientos/nube/comun/envio.ts';
import { armar } from '../diagnostico/comun/armar.ts';
import { ejemplo as deLaCompu, EJEMPLO_RECIBIDO } from '../diagnostico/comun/ejemplo.ts';
import { paraVer } from '../diagnostico/comun/ver.ts';
import { ejemplo } from './comun/ejemplo.ts';
import { diagnosticoDe } from './comun/palabras.ts';
import { anotar, conAviso, formaDe, loMandado, mandadasDe, porVer } from './comun/registro.ts';
import type { TipoDeFalla } from './comun/registros.ts';
import { foto as deLasFallas } from './principal/ejemplo.ts';

const SIN_INTERNET: Envio = { estado: 'esperando', porque: 'conexion', error: '' };

/** Una falla de ese tipo, ya contada. */
function contada(tipo: TipoDeFalla, envio: Envio = EJEMPLO_RECIBIDO) {
  const falla = ejemplo(tipo);
  const { datos, ...suyo } = diagnosticoDe(falla);
  const compu = { ...deLaCompu('comentario').diagnostico.datos, linux: 'Varemo: lista' };
  const app = ['10:20:02 fila: arrancó un papel', '10:31:47 fila: el papel no terminó'];
  const { diagnostico } =
    suyo.origen === 'actualizacion'
      ? deLaCompu('actualizacion')
      : armar({ app, ...suyo, datos: { ...compu, claude: '2.1.300', ...datos } });
  const previa = paraVer(diagnostico, { revisor: true });
  const { clave } = falla;
  const registro = conAviso(anotar(formaDe(null), falla, ''), clave, {
    origen: suyo.origen,
    previa,
    envio,
  });
  return { clave, registro };
}
type Contada = ReturnType<typeof contada>;

const LA_DEL_CANDADO =
  'El candado de esa misma herramienta frena una plantilla por el nombre de una columna.';
const TARJETA = '#falla-actualizacion';
const HOJA = '#diagnostico';
const SIN_DATOS = 'sin datos de tus clientes.';
const BOTONES = 'Ver lo que se mandó | Entendido*';
/** El azul de lo que trabaja. */
const TRABAJA = 'rgb(53, 99, 240)';

async function mostrar({ js }: Marco, { registro }: Contada) {
  await js(una => window.mostrarFallaActualizacion(una), porVer(registro));
  return js(() => {
    const suya = document.querySelector<HTMLElement>('#falla-actualizacion')!;
    const dice = (parte: string) =>
      document.querySelector(`#falla-actualizacion-${parte}`)!.textContent!;
    suya.scrollIntoView({ block: 'nearest' });
    return {
      seVe: suya.checkVisibility() && suya.matches('.aviso-plegable') && suya.offsetHeight > 0,
      titulo: dice('titulo'),
      texto: dice('texto'),
      botones: [...suya.querySelectorAll('.aviso-cuerpo button')]
        .map(uno => uno.textContent + (uno.matches('.boton-acento') ? '*' : ''))
        .join(' | '),
      icono: getComputedStyle(suya.querySelector('.aviso-flotante-icono')!).backgroundColor,
    };
  });
}

/** Lo que se mandó por la tarjeta que se ve. */
async function verLoMandado({ js, pon, clicEn, hasta }: Marco, { registro, clave }: Contada) {
  pon(deLasFallas, { mandada: loMandado(registro, clave) });
  await clicEn(`${TARJETA}-ver`);
  await hasta(`document.querySelector('${HOJA}').checkVisibility()`);
  return js(() => {
    const dice = (parte: string) => document.querySelector(`#diagnostico-${parte}`)!.textContent!;
    const contenido = document.querySelector('#diagnostico-contenido')!;
    const pliegues = [...contenido.querySelectorAll('details')];
    return {
      seVe: document.querySelector('#diagnostico')!.checkVisibility(),
      tarjeta: document.querySelector('#falla-actualizacion')!.checkVisibility(),
      sub: dice('sub'),
      titulo: dice('titulo'),
      intro: dice('intro'),
      falla: contenido.querySelector('.diagnostico-falla')?.textContent ?? '',
      datos: [...contenido.querySelectorAll('dt')].map(uno => uno.textContent!),
      pliegues: pliegues.map(uno => uno.querySelector('summary')!.textContent!),
      abiertos: pliegues.filter(uno => uno.open).length,
      resultado: dice('resultado'),
      boton: dice('mandar'),
      pie: dice('pie-nota'),
    };
  });
}

const seVe = async ({ lee }: Marco, cual: string) => (await lee(cual))?.seVe === true;

async function noLlego(marco: Marco): Promise<void> {
  const { clicEn, revisa, foto } = marco;
  const dice = marco.crearDice('actualizar');
  const noSeInstalo = contada('no_se_instalo');
  const tarjeta = await mostrar(marco, noSeInstalo);
  dice(
    tarjeta.seVe &&
      tarjeta.titulo === 'No se instaló Varemo 0.0.5' &&
      tarjeta.texto ===
        'Tu compu sigue con la 0.0.4, que funciona igual. Lo intenta otra vez la próxima vez que cierres Varemo. Se mandó a Varemo un diagnóstico para revisarlo, sin datos de tus clientes.' &&
      tarjeta.botones === BOTONES,
    `una actualización que no se instaló: con los avisos de arriba, con cuál sigue, cuándo lo intenta y que ya se avisó (${tarjeta.titulo})`,
  );
  dice(
    !['', 'transparent', 'rgba(0, 0, 0, 0)', TRABAJA].includes(tarjeta.icono),
    `en amarillo, porque la persona no tiene nada que hacer (${tarjeta.icono})`,
  );
  const lugar = await marco.js(cual => {
    const [aviso, texto] = [cual, `${cual}-texto`].map(uno =>
      document.querySelector(uno)!.getBoundingClientRect(),
    );
    const botones = [...document.querySelectorAll(`${cual} .aviso-botones button`)].map(uno =>
      uno.getBoundingClientRect(),
    );
    const renglones = new Set(botones.map(({ top, bottom }) => Math.round((top + bottom) / 2)));
    return {
      ancho: texto!.width / aviso!.width,
      debajo: botones.every(({ top }) => top >= texto!.bottom - 1),
      renglones: renglones.size,
      orilla: Math.round(aviso!.right - Math.max(...botones.map(({ right }) => right))),
    };
  }, TARJETA);
  dice(
    lugar.ancho > 0.8 && lugar.debajo && lugar.renglones === 1 && lugar.orilla <= 24,
    `su texto va a lo ancho y sus botones debajo, juntos, a la derecha ${JSON.stringify(lugar)}`,
  );
  await revisa('una actualización que no se instaló');
  await foto('actualizacion-falla');

  const hoja = await verLoMandado(marco, noSeInstalo);
  dice(
    hoja.seVe &&
      !hoja.tarjeta &&
      hoja.sub === 'Actualizar Varemo' &&
      hoja.titulo === 'Lo que se mandó' &&
      hoja.intro.startsWith('Esto es lo que se mandó a Varemo') &&
      hoja.falla.startsWith('No se instaló la versión 0.0.5') &&
      ['De la versión', 'A la versión', 'Paso', 'Cuándo', 'Canal'].every(uno =>
        hoja.datos.includes(uno),
      ) &&
      hoja.pliegues.includes('Lo último del actualizador (7 renglones)'),
    `«Ver lo que se mandó» cierra la tarjeta y enseña justo lo que salió, con lo último del actualizador (${hoja.pliegues.join(', ')})`,
  );
  dice(
    hoja.resultado.startsWith('Recibido, D-7F3A9C.') &&
      hoja.boton === 'Cerrar' &&
      hoja.pie.includes('Tu folio: D-7F3A9C'),
    `ya recibido, con su folio, y sólo queda «Cerrar» (${hoja.resultado})`,
  );
  await revisa('lo que se mandó de una actualización');
  await foto('actualizacion-falla-mandado');
  await clicEn(`${HOJA}-mandar`);
  dice(!(await seVe(marco, HOJA)), '«Cerrar» la cierra, sin mandar nada otra vez');

  const sigue = await mostrar(marco, contada('sin_instalar', SIN_INTERNET));
  dice(
    sigue.seVe &&
      sigue.titulo === 'Varemo 0.0.5 sigue sin instalarse' &&
      sigue.texto.startsWith(
        'Se bajó hace 3 días: se instala al cerrar Varemo y abrirlo otra vez',
      ) &&
      sigue.texto.endsWith('se manda solo en cuanto vuelva el internet.') &&
      sigue.botones.startsWith('Ver lo que se va a mandar |'),
    `una versión que lleva tres días sin instalarse, sin internet: cómo se instala y que se avisa sola al volver (${sigue.titulo})`,
  );
  await revisa('una actualización que sigue sin instalarse');
  await foto('actualizacion-sin-instalar');
  await clicEn(`${TARJETA}-listo`);
  dice(!(await seVe(marco, TARJETA)), '«Entendido» la cierra');
}

const FALLAS = [
  [
    ...(['cierre', 'falla-cierre', 'Varemo se cerró de golpe'] as const),
    'La vez pasada Varemo se cerró sin terminar bien. Lo que ya estaba guardado sigue',
  ],
  [
    ...(['parte', 'falla-ventana', 'La ventana de Varemo se volvió a abrir'] as const),
    'Se cerró sola y Varemo la abrió otra vez; lo que corría siguió igual.',
  ],
  [
    ...(['papel', 'falla-papel', 'Un papel no pudo terminar'] as const),
    '“Conciliación bancaria de ejemplo” se detuvo con un error y regresó a pendiente: lo puedes volver a pedir.',
  ],
] as const;

/** Al pie de lo que se mandó: a quién escribirle con el folio, y el aviso de privacidad. */
async function suAyuda(marco: Marco, falla: Contada): Promise<void> {
  const PIE = `${HOJA}-ayuda-pie`;
  await verLoMandado(marco, falla);
  await elCorreo(marco, PIE, '¿Necesitas ayuda con esto? Escríbenos con tu folio:');
  await conSuAviso(marco, PIE, 'donde se ve lo que se mandó solo');
  await marco.revisa('lo que se mandó solo, con el correo y el aviso');
  await marco.foto('j-diagnostico');
  await marco.clicEn(`${HOJA}-mandar`);
}

async function lasDemas(marco: Marco): Promise<void> {
  const { dice, clicEn, revisa, foto } = marco;
  for (const [tipo, nombre, titulo, empieza] of FALLAS) {
    const tarjeta = await mostrar(marco, contada(tipo));
    dice(
      tarjeta.seVe &&
        tarjeta.titulo === titulo &&
        tarjeta.texto.startsWith(empieza) &&
        tarjeta.texto.endsWith(SIN_DATOS) &&
        tarjeta.botones === BOTONES,
      `${titulo}: con los avisos de arriba, qué pasó, que se mandó un diagnóstico sin datos de tus clientes y «Ver lo que se mandó» (${tarjeta.titulo})`,
    );
    await revisa(`la tarjeta de una falla: ${tipo}`);
    await foto(nombre);
    if (tipo === 'cierre') await suAyuda(marco, contada(tipo));
    else if (tipo !== 'papel') await clicEn(`${TARJETA}-listo`);
  }

  const hoja = await verLoMandado(marco, contada('papel'));
  dice(
    hoja.seVe &&
      hoja.sub === 'Un papel no pudo terminar' &&
      hoja.titulo === 'Lo que se mandó' &&
      ['Rubro', 'Papel', 'Qué pasó', 'Modelo de Claude', 'Código de salida'].every(uno =>
        hoja.datos.includes(uno),
      ) &&
      hoja.pliegues.includes('Lo último de la corrida (3 renglones)') &&
      hoja.abiertos === 0,
    `de un papel: cuál, qué pasó y lo último de su corrida, plegado (${hoja.pliegues.join(', ')})`,
  );
  await enLasDos(marco, async sufijo => {
    await revisa(`lo que se mandó de un papel que no terminó${sufijo}`);
    await foto(`falla-papel-mandado${sufijo}`);
  });
  await clicEn(`${HOJA}-mandar`);
}

/** De la que halló el asistente sale sólo lo técnico: lo que él escribió se queda en esta compu. */
async function deAsistente(marco: Marco): Promise<void> {
  const { js, lee, clicEn, hasta, revisa, foto } = marco;
  const dice = marco.crearDice('q5');
  const tarjeta = await lee('#mientras');
  dice(
    tarjeta?.texto.includes('falla que encontró el asistente: sólo lo técnico') &&
      tarjeta.texto.includes('Hace un rato') &&
      tarjeta.botones.some(([texto]) => texto === 'Ver lo que se mandó'),
    `«Mientras no estabas» dice qué se mandó solo, y deja verlo (${tarjeta?.texto.slice(0, 140)})`,
  );
  await clicEn('#mientras .mientras-ver button');
  await hasta(`document.querySelector('${HOJA}').checkVisibility()`);
  const hoja = await js(() =>
    ['titulo', 'sub', 'contenido'].map(
      parte => document.querySelector(`#diagnostico-${parte}`)!.textContent!,
    ),
  );
  const contenido = hoja[2]!;
  dice(
    hoja[0] === 'Lo que se mandó' &&
      hoja[1] === 'Una falla de Varemo' &&
      ['en la herramienta foto', 'pdfinfo'].every(uno => contenido.includes(uno)) &&
      !/no encuentra el programa|\/Users\//.test(contenido),
    `lo que se mandó: qué programa y qué dijo, nunca lo que escribió el asistente ni una ruta (${contenido.slice(0, 140)})`,
  );
  await revisa('lo que se mandó de la falla del asistente');
  await foto('q5-falla-ver');
  await clicEn(`${HOJA}-mandar`);
}

export const fallas = recorrido({ nombre: 'fallas', etiqueta: 'h' }, async marco => {
  await marco.parte('una actualización que no llegó', () => noLlego(marco));
  await marco.parte('las demás', () => lasDemas(marco));

  const { clave, registro } = contada('asistente');
  marco.pon(deLasFallas, { mandada: loMandado(registro, clave) });
  const otra = { ...registro.avisos[clave]!, que: LA_DEL_CANDADO };
  const avisos = { ...registro.avisos, 'asistente:otra': otra };
  const partes = mandadasDe({ avisos }, null);
  await marco.panel({ mientras: { horas: null, partes, gasto: null, solo: 'fallas' } });
  const deQue = await marco.js(() =>
    [...document.querySelectorAll('#mientras .mientras-fila .nota')].map(una => una.textContent),
  );
  marco.crearDice('al')(
    deQue.length === 2 && deQue[0] !== deQue[1],
    `cada falla dice de qué fue (${deQue.join(' | ')})`,
  );
  await enLasDos(marco, sufijo =>
    pantalla(marco, 'al-mientras-fallas', 'Se mandó a Varemo una falla', sufijo),
  );
  await marco.parte('la que halló el asistente', () => deAsistente(marco));
});
