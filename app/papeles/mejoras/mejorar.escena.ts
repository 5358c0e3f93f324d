// Mejorar un papel terminado: la hoja con lo ya pedido, la versión de una persona ya comparada, lo que entró
// solo y lo que mejoró el equipo.
import { preguntaAlPicar } from '../../../photo/antes.ts';
import { CADA_ESTADO, MEJORAS } from '../../../photo/ejemplo_mejoras.ts';
import { escribir } from '../../../photo/escena.ts';
import { enLasDos, recorrido } from '../../../photo/marco.ts';

const QUIEN = 'Ana Ruiz';
const SECCION = '[data-seccion="mejoras"] .plegable-boton';
const AVISO = '#aviso-mejoras .aviso-cabeza';

export const mejorar = recorrido({ nombre: 'mejorar' }, async marco => {
  const { js, clicEn, dice, foto, hasta, lee, panel, revisa } = marco;
  const tapado = { archivo: 'Arqueo de caja.md', papel: 'Arqueo de caja', cambio: '+ Un paso' };
  const renglones = ['Anota la hora en que se contó.', 'Cuenta frente a quien cuida la caja.'];
  const ensenado = [{ papel: 'Arqueo de caja', renglones }];
  await panel({ mejoras: MEJORAS, tapados: [tapado], ensenado });
  /** Se lee ahí, y se fotografía. */
  const toma = async (nombre: string, donde: string, texto: string) => {
    const visto = await lee(donde);
    dice(visto?.seVe && visto.texto.includes(texto), `${nombre}: se lee “${texto}”`);
    await revisa(nombre);
    await foto(nombre);
  };

  await clicEn('[data-seccion="revisar"] .plegable-boton');
  await clicEn('#revisar-filas [data-estado="listo"] .boton-mejorar');
  await hasta(`document.querySelector('#mejora-comentarios > :nth-child(2)')`);
  const pedidas = await js(() =>
    [...document.querySelectorAll('#mejora-comentarios > *')].map(uno => uno.textContent!),
  );
  dice(
    pedidas.length === 2 &&
      pedidas[0]!.startsWith('Separa las partidas en tránsito') &&
      pedidas[1]!.includes('Sirve para todas las empresas'),
    `lo que ya se pidió, primero lo más nuevo, y a dónde fue: ${pedidas.join(' · ')}`,
  );
  const hoja = await js(() => {
    const suya = document.querySelector('#mejora')!;
    const botones = [...suya.querySelectorAll('#mejora-form button')];
    return {
      alto: Math.round(suya.querySelector('.hoja')!.getBoundingClientRect().height),
      ventana: innerHeight,
      botones: botones.filter(uno => uno.checkVisibility()).map(uno => uno.textContent!.trim()),
      principales: [...suya.querySelectorAll('.boton-acento')].filter(uno => uno.checkVisibility())
        .length,
      lleva: suya.querySelector('#mejora-lleva')!.textContent!,
    };
  });
  dice(
    hoja.botones.join() === 'Platicarlo,Ya lo mejoré yo…,Guardar para la rutina,Hacerlo ya' &&
      hoja.principales === 1 &&
      hoja.lleva !== '' &&
      hoja.alto < hoja.ventana - 40,
    `«Mejorar» con sus caminos ahí mismo, «Hacerlo ya» con cuánto lleva («${hoja.lleva}») y la ventana del alto de lo que trae (${hoja.alto} de ${hoja.ventana} px; ${JSON.stringify(hoja.botones)}, ${hoja.principales} principal)`,
  );
  await enLasDos(marco, async sufijo => {
    await toma(`q4-mejorar${sufijo}`, '#mejora', 'Guardar para la rutina');
    await clicEn('#mejora-yo');
    await hasta(`document.querySelector('#mejora-cambios').checkVisibility()`);
    const cambios = await lee('#mejora');
    dice(
      cambios?.texto.includes('Conciliación!H6') &&
        cambios.botones.some(([uno]) => uno === 'Que lo revise el asistente'),
      '«Ya lo mejoré yo»: lo que cambió tu versión, celda por celda, y «Que lo revise el asistente»',
    );
    await toma(`q4-mejorar-yo${sufijo}`, '#mejora-cambios', 'Lo que cambió · 6');
    await clicEn('#mejora-cerrar');
    await clicEn('#revisar-filas [data-estado="listo"] .boton-mejorar');
    await hasta(`document.querySelector('#mejora').checkVisibility()`);
  });
  await clicEn('#mejora-ya');
  const vacia = await lee('#mejora-mensaje');
  dice(
    vacia?.texto.includes('Escribe qué le cambiarías') &&
      (await lee('#mejora .pregunta-quita')) === null,
    `sin nada escrito no hay qué preguntar: dice qué falta (${vacia?.texto})`,
  );
  await escribir(js, '#mejora-texto', 'Pon la fecha del corte.');
  await preguntaAlPicar(marco, '#mejora-ya', '#mejora .pregunta-quita', 'Hacerlo ya');
  await toma('mejorar-ya', '#mejora .pregunta-quita', 'Mejora para “Memorándum');
  await clicEn('#mejora .pregunta-quita .boton-texto');
  await clicEn('#mejora-cerrar');
  await clicEn('[data-seccion="revisar"] .plegable-boton');

  const entro = marco.crearDice('ah');
  await clicEn(AVISO);
  const aviso = await lee('#aviso-mejoras');
  const cuantos = (cual: string) => aviso?.botones.filter(([texto]) => texto === cual).length;
  entro(
    aviso?.texto.startsWith('Entraron 2 mejoras') &&
      ['Qué cambió:', 'Por qué:', 'Su evidencia:', 'Se probó con: 3 empresas'].every(una =>
        aviso.texto.includes(una),
      ) &&
      `${['Deshacer', 'Ver su foto', 'Entendido'].map(cuantos)}` === '2,1,1',
    `al entrar, una vez: qué cambió, por qué, su evidencia, con cuántas empresas pasó y “Deshacer” (${aviso?.botones})`,
  );
  entro(
    !aviso?.texto.includes('Cambia qué tanto se revisa'),
    'lo de juicio no entra: no se avisa como si hubiera entrado',
  );
  await toma('ah-entro-una-mejora', '#aviso-mejoras', 'Se probó con');
  await clicEn(SECCION);
  await js(() => document.querySelector('#lista-mejoras')!.scrollIntoView());
  const suyas = await lee('#lista-mejoras');
  dice(
    suyas?.texto.includes(`${QUIEN} lo mejoró a mano`) &&
      suyas.texto.includes('La plantilla de la empresa') &&
      suyas.botones.some(([uno, clase]) => uno === 'Deshacer' && clase === ''),
    'lo que mejoró el equipo: quién, qué, a dónde fue y cómo va, con «Deshacer» en azul bajito (la guía: deshacer va en azul)',
  );
  dice(
    suyas?.texto.includes('Varemo corrigió “Arqueo de caja”') &&
      suyas.texto.includes('El instructivo de tu despacho lo tapa') &&
      suyas.botones.some(([uno, clase]) => uno === 'Juntarlos' && clase === 'principal'),
    `lo que corrigió Varemo y no llega a los papeles va arriba, con «Juntarlos» (${suyas?.botones})`,
  );
  entro(
    ['De fondo', 'De forma', 'De juicio', 'Se le propone al socio', 'no entra solo'].every(una =>
      suyas?.texto.includes(una),
    ),
    `“Lo que mejoró el equipo”: cada una con su nivel; lo de juicio, “Se le propone al socio que firma” (${suyas?.texto})`,
  );
  await toma('q4-mejoras-equipo', '#lista-mejoras', 'lo pidió para la rutina');
  await js(() =>
    [...document.querySelectorAll('#lista-mejoras button')]
      .find(uno => uno.textContent === 'Deshacer')!
      .setAttribute('data-de-la-escena', 'deshacer'),
  );
  await clicEn('[data-de-la-escena="deshacer"]');
  const pregunta = await lee('#lista-mejoras .pregunta-quita');
  dice(
    pregunta?.texto.includes('¿Deshacer la mejora?') &&
      pregunta.texto.includes('Lo que ya se entregó no cambia') &&
      pregunta.botones.some(([, clase]) => clase === 'principal') &&
      pregunta.botones.every(([, clase]) => clase !== 'quita'),
    `«Deshacer» pregunta ahí mismo, con lo que pasa, y su botón en azul (${pregunta?.texto})`,
  );
  await foto('q4-mejoras-deshacer');
  await clicEn('#aviso-mejoras-entendido');
  await panel({ mejoras: [...MEJORAS] });
  entro(!(await lee('#aviso-mejoras'))?.seVe, 'con “Entendido” ya no regresa');

  // Lo que se enseñó en otra auditoría, y la regla que sale hacia Varemo, como las lee alguien.
  const [otra] = CADA_ESTADO.filter(({ causa }) => causa === 'las_dos');
  const regla = 'Cuenta el efectivo frente a quien lo cuida, y pide que firme lo que se contó.';
  await panel({ mejoras: [{ ...otra!, regla }], tapados: [], ensenado });
  await enLasDos(marco, async sufijo => {
    await js(() => document.querySelector('#lista-mejoras')!.scrollIntoView());
    await toma(`mejoras-de-otra${sufijo}`, '#lista-mejoras', 'Anota la hora en que se contó');
    await clicEn('#mejoras-filas .boton-vidrio:not(.peligro)');
    await toma(`mejoras-dejar-regla${sufijo}`, '#mejoras-filas .pregunta-quita', 'No se le manda');
    await clicEn('#mejoras-filas .pregunta-quita .boton-texto');
  });
  await panel({ mejoras: CADA_ESTADO, ensenado: [] });
  await clicEn('#ver-mas-mejoras');
  await enLasDos(marco, async sufijo => {
    const { cuantas, partidas } = await js(() => {
      const chips = [...document.querySelectorAll('#mejoras-filas .chip')];
      const medidas = chips.map(chip => {
        const { lineHeight, paddingTop, paddingBottom } = getComputedStyle(chip);
        const aire = Number.parseFloat(paddingTop) + Number.parseFloat(paddingBottom);
        return (chip.clientHeight - aire) / (Number.parseFloat(lineHeight) || 18);
      });
      const suyas = chips.filter((_, i) => Math.round(medidas[i]!) > 1);
      return { cuantas: chips.length, partidas: suyas.map(una => una.textContent) };
    });
    dice(
      cuantas >= CADA_ESTADO.length && partidas.length === 0,
      `en cada estado${sufijo}, sus ${cuantas} pastillas en un renglón (${partidas})`,
    );
    await js(() => document.querySelector('#lista-mejoras')!.scrollIntoView());
    await revisa(`“Lo que mejoró el equipo”, en cada estado${sufijo}`);
    await foto(`aj-mejoras${sufijo}`);
  });
  const notas = (await lee('#mejoras-filas'))?.texto ?? '';
  const callan = [
    'Pasó su prueba desde cero',
    'Con el visto bueno de una persona',
    'Va al instructivo',
    'Al socio que firma: no entra solo',
    'Lo ve el asistente',
    'Sale sola a Varemo',
    'Se ofrece como plantilla del año que sigue',
    'Lo deshizo',
  ].filter(una => !notas.includes(una));
  dice(callan.length === 0, `y lo que no cabe en la pastilla, en su nota (${callan})`);
  await js(() => localStorage.removeItem('varemo-mejoras-vistas'));
});
