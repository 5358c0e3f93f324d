// El panel como se ve al abrir la aplicación: todo cerrado, cada sección con cuántos trae. Y lo que dice
// mientras se califica un papel o si el programa está abierto en Excel.
import { type Imagen, leerPng } from '../../../photo/contraste.ts';
import { PANEL } from '../../../photo/ejemplo_panel.ts';
import { type Marco, recorrido } from '../../../photo/marco.ts';
import type { Punto } from '../../../photo/raton.ts';
import { CIELOS } from '../../../photo/resumen.ts';

/** El color de la cuenta de cada sección. Las demás se dicen y no se juzgan. */
const COLOR_CUENTA: Readonly<Record<string, string>> = {
  revisar: 'azul',
  falta: 'warn',
  instruir: 'warn',
  pendientes: 'warn',
  cliente: 'warn',
  ficha: 'warn',
  rubros: '',
  trabaja: '',
};

const avance = PANEL.avance!;

/**
 * Kept by reference, because calificando() finds this paper with === inside the same list. The
 * sample panel must hold one paper in that state; the assertion checks nothing at run time.
 */
const CALIFICA = avance.papeles.find(({ estado }) => estado === 'calificando')!;

/** Ese papel lo revisa el asistente revisor desde hace siete minutos. */
function calificando() {
  // Counted back from now, so the age the card shows doesn't depend on the day the scene runs.
  const desde = new Date(Date.now() - 7 * 60_000).toISOString();
  // Only the matching paper is copied and changed, so the shared sample stays as it was. Its
  // corrida must equal the id of the run below, which is what ties the two together.
  const papeles = avance.papeles.map(papel =>
    papel === CALIFICA ? { ...papel, corrida: 'foto-juez', desde } : papel,
  );
  const corrida = {
    id: 'foto-juez',
    papel: CALIFICA.nombre,
    rubro: CALIFICA.rubro,
    ejercicio: '2026',
    estado: 'terminada',
    revision: 'juez',
  };
  return { avance: { ...avance, papeles }, corridas: [corrida] };
}

const leeCerrado = ({ js }: Marco) =>
  js(() => {
    const sonVisibles = (cual: string) =>
      [...document.querySelectorAll<HTMLElement>(cual)].filter(uno => uno.checkVisibility());
    // Both lists name a section by its nearest data-seccion, so a matched button outside such a
    // section would throw here.
    const clave = (uno: Element) => uno.closest<HTMLElement>('[data-seccion]')!.dataset.seccion!;
    const detalles = ['.visor details[open]:not([data-ala-vista])', '#lateral details[open]'];
    // The colour is what remains of the class name once "cuenta" is removed: "cuenta warn" gives
    // "warn". Counts without text are dropped first, so they are neither judged nor added to the
    // total.
    return {
      abiertas: sonVisibles('.visor .plegable-boton[aria-expanded="true"]').map(clave),
      cuentas: sonVisibles('.visor .plegable-boton .cuenta')
        .filter(cuenta => cuenta.textContent !== '')
        .map(cuenta => [clave(cuenta), cuenta.className.replace('cuenta', '').trim()] as const),
      detalles: sonVisibles(detalles.join()).length,
      papeles: document.querySelector('#papeles')!.checkVisibility(),
    };
  });

/** La luz, de 0 a 255, alrededor de un punto de la página. */
function luzEn({ ancho, canales, puntos }: Imagen, escala: number, [x, y]: Punto): number {
  // Averages a square of 5 by 5 page points, so one odd pixel weighs little. The three colour
  // weights add up to 1, which keeps the result between 0 and 255.
  let suma = 0;
  for (let dy = -2; dy <= 2; dy++)
    for (let dx = -2; dx <= 2; dx++) {
      // Page points become picture pixels, then a position in the flat array. With scale 2, a
      // picture 2000 wide and 4 channels, the point (10, 5) is row 10, column 20: (10 × 2000 + 20)
      // × 4 = 80080. The centre needs two points of room on each side, or a column would fall in
      // the neighbouring row.
      const i = (Math.round((y + dy) * escala) * ancho + Math.round((x + dx) * escala)) * canales;
      suma += 0.2126 * puntos[i]! + 0.7152 * puntos[i + 1]! + 0.0722 * puntos[i + 2]!;
    }
  return suma / 25;
}

/** De noche el panel no se nota como una caja: donde no hay tarjetas se ve el mismo fondo que afuera. */
async function unSoloFondo({ app, js, dice, foto }: Marco): Promise<void> {
  await js(hora => window.ponerHora(hora), CIELOS.noche);
  const lugar = await js(() => {
    const visor = document.querySelector('#visor')!;
    // The jump is instant because the rectangles are measured right after it; a smooth scroll
    // would still be moving.
    visor.scrollTo({ top: visor.scrollHeight, behavior: 'instant' });
    const secciones = [...document.querySelectorAll('.visor-secciones > section')].filter(una =>
      una.checkVisibility(),
    );
    const [una, otra] = secciones.slice(-2).map(seccion => seccion.getBoundingClientRect());
    const { left, right, top, height } = visor.getBoundingClientRect();
    // Halfway between the last two visible sections, where no card covers the background: with one
    // ending at 600 and the next starting at 616, it is 608. At least two visible sections are
    // needed.
    const hueco = Math.round((una!.bottom + otra!.top) / 2);
    // Each pair goes outside first, then inside, four points from the edge. With left at 300 and d
    // at -4 that gives 296 and 304; on the right the sign flips to keep the order.
    return {
      ancho: innerWidth,
      hueco: Math.round(otra!.top - una!.bottom),
      // La barra para desplazarse está abajo.
      pares: [
        [left, hueco, -4],
        [right, Math.round(top + height / 4), 4],
      ].map(([x, y, d]) => [
        [Math.round(x! + d!), y],
        [Math.round(x! - d!), y],
      ]) as [Punto, Punto][],
    };
  });
  // Measures the panel's edge under a given shadow. The stars are hidden because one falling
  // inside a sample would change its light.
  const diferencia = async (sombra: string) => {
    await js(cual => {
      document.querySelector<HTMLElement>('#visor')!.style.setProperty('--sh', cual);
      for (const una of document.querySelectorAll<HTMLElement>('.estrellas'))
        una.style.visibility = 'hidden';
    }, sombra);
    // Without this wait the picture could still show the previous shadow.
    await js('fotografo.esperarPintado()');
    const imagen = leerPng(await app.ventana.foto());
    const escala = imagen.ancho / lugar.ancho;
    const luces = lugar.pares.map(par => par.map(punto => luzEn(imagen, escala, punto)));
    // The worse of the two sides counts, so an even edge can't make up for a visible one.
    return Math.max(...luces.map(([fuera, dentro]) => Math.abs(fuera! - dentro!)));
  };
  // A control: the shadow set on .app is applied to the panel to see how much it shows. Today's
  // difference must be smaller than this one as well as at most 6, so a measurement that can't
  // tell them apart fails.
  const conLaDeTodas = await diferencia(
    await js(() => getComputedStyle(document.querySelector('.app')!).getPropertyValue('--sh')),
  );
  const deHoy = await diferencia('');
  dice(
    deHoy <= 6 && deHoy < conLaDeTodas,
    `de noche, el panel y lo que lo rodea son un solo fondo: ${deHoy.toFixed(1)} de diferencia; con la sombra de las demás tarjetas, ${conLaDeTodas.toFixed(1)} (hueco de ${lugar.hueco} px)`,
  );
  await js(() => {
    for (const una of document.querySelectorAll<HTMLElement>('.estrellas'))
      una.style.visibility = '';
  });
  await foto('q3-fondo');
}

/**
 * The order matters: the closed state is read from the untouched panel before anything is clicked
 * or sent. Only then do the chat events and the altered panels come in.
 */
export const alAbrir = recorrido({ nombre: 'al-abrir', etiqueta: 'cerrado' }, async marco => {
  const { js, dice, panel, lee, foto, revisa, clicEn } = marco;
  const ver = (cual: string) =>
    js(uno => document.querySelector(uno)!.scrollIntoView({ block: 'start' }), cual);
  await panel();
  await foto('asistente');
  const { abiertas, cuentas, detalles, papeles } = await leeCerrado(marco);
  dice(
    abiertas.length === 0 && detalles === 0 && !papeles,
    `al abrir la app, todas las secciones cerradas, también los rubros${abiertas.length > 0 ? ` (abiertas: ${abiertas.join(', ')})` : ''}`,
  );
  // A section missing from the table is compared with its own colour, so it can't fail; "falta" in
  // "azul" would.
  const mal = cuentas.filter(([clave, color]) => (COLOR_CUENTA[clave] ?? color) !== color);
  const suyas = cuentas.map(([clave, color]) => `${clave} ${color || 'sin color'}`);
  dice(
    cuentas.length >= 3 && mal.length === 0,
    `cada una con cuántos trae y su color: ${suyas.join(', ')}${mal.length > 0 ? ` (mal: ${mal.map(([clave]) => clave).join(', ')})` : ''}`,
  );
  await revisa('el panel al abrir la app, todo cerrado');
  await marco.parte('el fondo', () => unSoloFondo(marco));

  // The Read carries the Task's id as its parent, which marks the file as opened by the reviewer
  // and not by the main conversation.
  await js(
    ([papel, archivo]) => {
      const usa = (id: string, name: string, input: object) => ({
        type: 'assistant',
        message: { content: [{ type: 'tool_use', id, name, input }] },
      });
      window.alEventoChat(usa('juez', 'Task', { description: `Juez: ${papel}` }));
      const lee = usa('lee', 'Read', { file_path: archivo });
      window.alEventoChat({ ...lee, parent_tool_use_id: 'juez' });
    },
    [CALIFICA.nombre, '/ejemplo/estado de cuenta de julio.pdf'],
  );
  await panel(calificando());
  const ahora = await lee('#tarjeta-ahora');
  // Eight minutes is accepted too, since the clock keeps running between building the data and
  // reading the card.
  dice(
    ahora?.texto.includes(`Calificando “${CALIFICA.nombre}”`) &&
      ahora.texto.includes('estado de cuenta de julio.pdf') &&
      /empezó hace [78] min/.test(ahora.texto),
    `«Ahora» dice qué papel se califica, con qué va y desde cuándo: ${ahora?.texto}`,
  );
  await ver('#tarjeta-ahora');
  await foto('calificando');

  await panel({ programa: { estado: 'abierto', por_anotar: 3 } });
  await clicEn('#aviso-programa .aviso-cabeza');
  const programa = await lee('#aviso-programa');
  dice(
    programa?.seVe && programa.texto.includes('hay 3 renglones por anotar'),
    `con el programa abierto en Excel, se pide cerrarlo: ${programa?.texto}`,
  );
  await ver('#aviso-programa');
  await foto('programa-abierto');

  await panel({ programa: { estado: 'no_abre', por_anotar: 0 } });
  const danado = await lee('#aviso-programa');
  // The s flag lets the dot cross line breaks, so both phrases may sit on different lines.
  dice(
    danado?.seVe && /no se actualiza.*dañado o tiene contraseña/s.test(danado.texto),
    `con un programa que no abre, se dice que ya no se actualiza: ${danado?.texto}`,
  );
  await ver('#aviso-programa');
  await foto('programa-danado');
});
