// Lo que espera en las otras compus de una auditoría, y lo que de eso se contesta desde ésta: como encargada, como
// auxiliar a quien le pasaron una pregunta y como titular, que se la pasa.

import {
  AUXILIAR,
  EL_AUXILIAR,
  enVariasCompus,
  LA_ENCARGADA,
  LA_TITULAR,
} from '../../../photo/ejemplo_equipo.ts';
import { PANEL } from '../../../photo/ejemplo_panel.ts';
import { escribir, revisada } from '../../../photo/escena.ts';
import { enLasDos, type Marco, recorrido } from '../../../photo/marco.ts';
import type { WhoAmI } from '../../cimientos/nube/comun/registros.ts';
import type { Papel } from '../../cimientos/panel/comun/avance.ts';
import type { VisorRecord } from '../../cimientos/panel/comun/registro.ts';
import { tarjetaDe } from '../../dudas/tarjetas/principal/leer.ts';
import { COPIAS_AL_DIA } from '../../fila/rutina/principal/crear.ts';
import { COMPU_TITULAR, ENCARGADA, ejemplo, TITULAR } from './comun/ejemplo.ts';
import type { Espera } from './comun/registros.ts';
import { foto as delEquipo } from './principal/ejemplo.ts';

const LA_COMPU = `la compu de ${TITULAR}`;
const COMPU_AUXILIAR = 'a'.repeat(12);
const hace = (minutos: number) => new Date(Date.now() - minutos * 60_000).toISOString();

const PAPELES: Papel[] = [
  { rubro: '500', nombre: 'Revisión de bancos', estado: 'pendiente' },
  { rubro: '500', nombre: 'Confirmaciones bancarias', estado: 'pendiente' },
  { rubro: '1500', nombre: 'Antigüedad de saldos', estado: 'listo', corrida: 'foto-equipo14' },
];
const LLEVAN = [{ ...PAPELES[1], estado: 'por_corregir', persona: TITULAR }];

/** La que le pasaron al auxiliar. */
function conPasada(): Espera {
  const espera = ejemplo();
  Object.assign(espera.compus[0]!.preguntas![1]!, {
    para_mi: true,
    pasada: {
      a: { compu: COMPU_AUXILIAR, persona: AUXILIAR, nombre_compu: 'Compu de Luis' },
      por: TITULAR,
      fecha: hace(20),
    },
  });
  return espera;
}

/** Su asistente ya le contestó a la encargada. */
function yaLeContestaron(): Espera {
  const espera = ejemplo();
  const fecha = hace(10);
  const dicha = { quien: ENCARGADA, fecha, texto: 'Sí la firmó: me la mandó el contador.' };
  const decision = 'f'.repeat(24);
  Object.assign(espera.compus[0]!.pendientes![2]!, {
    respondida: { ...dicha, rid: decision, eleccion: 'platica', mia: true, estado: 'aplicada' },
    platica_socio: [
      {
        ...dicha,
        decision,
        del_equipo: true,
        respuesta: {
          fecha,
          texto:
            'Todavía no está en la carpeta del cliente.\n\n**Con qué se cierra:** la carta firmada por el director general, con fecha del dictamen (NIA 580, párrafo 14).\n\n¿Me la puedes subir?',
        },
      },
    ],
  });
  return espera;
}

/** Lo que ve la titular: nadie más tiene nada, y hay a quién pasarle lo suyo. */
const SIN_COMPUS: Espera = {
  activo: true,
  ejercicio: '2026',
  compus: [],
  pasadas: {},
  gente: [
    { compu: 'b'.repeat(12), persona: ENCARGADA, nombre_compu: 'MacBook de Ana' },
    { compu: COMPU_AUXILIAR, persona: AUXILIAR, nombre_compu: 'Compu de Luis' },
  ],
};

/** Con nombres largos y doce de cada cosa, como a media temporada. */
function conMuchas(): Espera {
  const espera = ejemplo();
  const [una] = espera.compus;
  const titulo =
    '¿El anticipo a Distribuidora y Comercializadora de Materiales del Bajío se reclasifica a proveedores o a deudores?';
  const doce = Array.from({ length: 12 }, (_, i) => i + 20);
  Object.assign(una!, {
    persona: 'María del Carmen Villaseñor Etcheverry de la Garza',
    pendientes: doce.map(n => ({
      ...una!.pendientes![n % 3],
      id: `P${n}`,
      titulo,
      monto: 12_345_678.9,
      materialidad: n % 2 ? 'global' : 'menor',
      papel: 'Propiedad y gravámenes de los inmuebles de Guanajuato y Querétaro',
    })),
    preguntas: doce.map(n => ({ ...una!.preguntas![n % 2], id: `Q${n}`, titulo })),
  });
  return espera;
}

const Q21 = tarjetaDe({
  id: 'Q21',
  t: new Date().toISOString(),
  tipo: 'si_no',
  estado: 'abierta',
  titulo: 'La carta de la gerencia',
  fundamento: 'NIA 580, párrafo 9',
  pregunta: '¿El cliente ya firmó la carta de la gerencia?',
  recomendacion: 'No: en su carpeta sólo está el borrador.',
  evidencia: 'La carpeta del cliente, al 10 de noviembre.',
});

/** El panel de esa persona; sin `espera`, ninguna otra compu ha dejado nada. */
async function pinta(
  { js, panel }: Marco,
  yo: WhoAmI,
  espera: Espera | null = ejemplo(),
  mas: Partial<VisorRecord> = {},
): Promise<void> {
  await js(nombre => localStorage.setItem('varemo-quien', nombre), yo.nombre ?? '');
  await panel({ ...enVariasCompus(yo, PAPELES, { espera, llevan: LLEVAN }), ...mas });
}

/** Lo que dice la sección y las tarjetas de «Lo que espera de ti». */
const leer = ({ js }: Marco) =>
  js(() => {
    const $ = (cual: string) => document.querySelector<HTMLElement>(cual)!;
    const limpio = (e: Element | null | undefined) =>
      (e?.textContent ?? '').replace(/\s+/g, ' ').trim();
    const todos = (de: Element, cual: string) =>
      [...de.querySelectorAll<HTMLElement>(cual)].filter(e => !e.closest('[hidden]')).map(limpio);
    const seccion = $('#lista-de-equipo');
    return {
      escondida: seccion.hidden,
      cuenta: limpio($('#cuenta-de-equipo')),
      tono: $('#cuenta-de-equipo').className,
      abierta: seccion.querySelector('.plegable-boton')!.ariaExpanded,
      compus: todos(seccion, '.de-equipo-cabeza'),
      grupos: todos(seccion, '.de-equipo-grupo'),
      filas: [...seccion.querySelectorAll('.de-equipo-fila')].map(fila => ({
        titulo: limpio(fila.querySelector('.nombre-papel')),
        chips: todos(fila, '.chip'),
        cuanto: todos(fila, '.pendiente-cuanto').join(),
        botones: todos(fila, '.botones-pendiente button').join(),
      })),
      tarjetas: [
        ...document.querySelectorAll<HTMLElement>('#te-espera-filas > .te-espera-fila'),
      ].map(una => ({
        clave: una.dataset.clave,
        dice: limpio(una.querySelector('.te-espera-cuanto')),
        boton: limpio(una.querySelector('button')),
      })),
    };
  });
type Leida = Awaited<ReturnType<typeof leer>>;
const laFila = ({ filas }: Leida, id: string) => filas.find(({ titulo }) => titulo.startsWith(id))!;
const tarjeta = ({ tarjetas }: Leida, cual: string) => tarjetas.find(({ clave }) => clave === cual);
const lasTarjetas = ({ tarjetas }: Leida) => JSON.stringify(tarjetas.map(({ dice }) => dice));

const deLaFila = (id: string) => `.de-equipo-fila[data-llave$=":${id}"]`;
const traer = ({ js }: Marco, selector: string) =>
  js(cual => document.querySelector(cual)!.scrollIntoView({ block: 'center' }), selector);
const mandado = ({ hasta }: Marco) =>
  hasta(`!document.querySelector('.de-equipo-fila .pregunta-quita')`);

async function loQueEspera(marco: Marco): Promise<void> {
  const { dice, clicEn } = marco;
  await pinta(marco, LA_ENCARGADA);
  let leida = await leer(marco);
  const [primera] = leida.tarjetas;
  dice(
    primera?.clave === 'deEquipo' &&
      primera.dice === 'De tu equipo · 5' &&
      primera.boton === 'Verlos',
    `«Lo que espera de ti» trae lo de la otra compu, primero, con cuántos son y su botón (${lasTarjetas(leida)})`,
  );
  dice(
    !leida.escondida && leida.cuenta === '5' && leida.tono.split(' ').includes('warn'),
    `la sección «De tu equipo», con los que esperan su respuesta (${leida.cuenta}, ${leida.tono})`,
  );
  await revisada(marco, 'equipo14-te-espera', 'Lo que espera de ti, con lo de otra compu');

  await clicEn('[data-clave="deEquipo"] button');
  leida = await leer(marco);
  const [compu = ''] = leida.compus;
  dice(
    leida.abierta === 'true' &&
      compu.includes(`De ${LA_COMPU}`) &&
      compu.includes('5 esperan tu respuesta'),
    `«Verlos» abre la sección, que dice de qué compu es y cuántos esperan (${compu})`,
  );
  dice(
    leida.grupos.join() === 'Preguntas de su asistente · 2,Pendientes · 4,Por corregir · 1',
    `sus tres grupos, con cuántos trae cada uno (${leida.grupos.join(' | ')})`,
  );
  dice(
    laFila(leida, 'P3 ').cuanto ===
      '$4.25 millones si se confirma · pasa la materialidad global ($3.9 millones)',
    `cuánto pesa cada pendiente, como en los de esta compu (${leida.filas.map(({ cuanto }) => cuanto)})`,
  );
  const ofrecen: [id: string, botones: string, chip: string, que: string][] = [
    ['P3 ', 'Así,Platicarlo', 'Detiene 1 papel', 'un pendiente con recomendación'],
    ['P9 ', 'Platicarlo', '', 'sin recomendación, sólo «Platicarlo»'],
    [
      ...(['P11 ', 'Platicarlo', `La contestaste: la aplica la rutina de ${LA_COMPU}`] as const),
      'lo ya contestado dice quién y dónde se aplica, sin «Así»',
    ],
    ['Q4 ', 'Sí,No', '', 'una pregunta de su asistente, con sus botones'],
    ['Confirmaciones bancarias', 'Contestar', 'Por corregir', 'el papel por corregir'],
  ];
  for (const [id, botones, chip, que] of ofrecen) {
    const fila = laFila(leida, id);
    dice(
      fila.botones === botones && (!chip || fila.chips.includes(chip)),
      `${que} (${fila.botones}; ${fila.chips})`,
    );
  }
  const corrige = await marco.js(() =>
    [...document.querySelectorAll('#lista-de-equipo .nota-papel')]
      .map(una => una.textContent!)
      .filter(una => una.startsWith('Se corrige:')),
  );
  dice(
    corrige.length > 0 && !corrige.some(una => /![A-Z]{1,3}\d|\(\s*\)/.test(una)),
    `lo que se corrige allá, sin decir en qué celda (${corrige.join(' | ')})`,
  );
  await revisada(marco, 'equipo14-de-tu-equipo', 'De tu equipo, la sección abierta');
  for (const parte of ['otras-filas', 'contestado']) await clicEn(`#de-equipo-${parte} > summary`);
  await traer(marco, '#de-equipo-contestado');
  await revisada(marco, 'equipo14-su-fila', 'La fila de las otras compus y lo ya contestado');
}

async function contestarles(marco: Marco): Promise<void> {
  const { js, dice, lee, clicEn } = marco;
  await traer(marco, deLaFila('P3'));
  await clicEn(`${deLaFila('P3')} .boton-acento`);
  const antes = await lee(`${deLaFila('P3')} .pregunta-quita`);
  const botones = antes?.botones.map(([texto]) => texto).join();
  dice(
    antes?.texto.includes('¿Contestar “Así”?') &&
      antes.texto.includes('Regresa a') &&
      antes.texto.includes(`${LA_COMPU}, que lo aplica; si está apagada, al prenderse`) &&
      botones === 'Cancelar,Contestar “Así”' &&
      delEquipo.respuestas.length === 0,
    `«Así» pregunta antes, con a dónde regresa (${botones})`,
  );
  await revisada(marco, 'equipo14-asi-pregunta', 'De tu equipo, la pregunta de «Así»');
  await clicEn(`${deLaFila('P3')} .pregunta-quita .boton-acento`);
  await mandado(marco);
  const [primera, ...otras] = delEquipo.respuestas;
  dice(
    otras.length === 0 &&
      primera?.id === 'P3' &&
      primera.eleccion === 'asi' &&
      primera.compu === COMPU_TITULAR,
    `la respuesta sale para la compu que lo hizo (${JSON.stringify(primera)})`,
  );
  let leida = await leer(marco);
  const p3 = laFila(leida, 'P3 ');
  dice(
    p3.chips.includes(`La contestaste: se aplica al llegar a ${LA_COMPU}`) &&
      p3.botones === 'Platicarlo' &&
      leida.cuenta === '4',
    `ya contestado: lo dice, sin «Así», y la cuenta baja (${p3.chips}; ${leida.cuenta})`,
  );
  dice(
    tarjeta(leida, 'deEquipo')?.dice === 'De tu equipo · 4',
    `y la tarjeta de arriba también (${lasTarjetas(leida)})`,
  );
  await traer(marco, deLaFila('P3'));
  await revisada(marco, 'equipo14-contestado', 'De tu equipo, ya contestado');

  await traer(marco, deLaFila('Q4'));
  await clicEn(`${deLaFila('Q4')} .boton-vidrio:not(.platicar-tarjeta)`);
  const campo = `${deLaFila('Q4')} .porque-campo`;
  const sugiere = await js(
    cual => document.querySelector<HTMLTextAreaElement>(cual)!.placeholder,
    campo,
  );
  await escribir(
    js,
    campo,
    'No: en la junta sólo se habló de bancos; la muestra de ventas se queda como está.',
  );
  const caja = await lee(`${deLaFila('Q4')} .pregunta-quita`);
  const suyos = caja?.botones.map(([texto]) => texto).join();
  dice(
    caja?.texto.includes('¿Contestar “No” a Q4?') &&
      caja.texto.includes(`Le llega al asistente de ${TITULAR}, que preguntó`) &&
      sugiere.startsWith('¿Por qué? Si quieres decirlo') &&
      suyos === 'Cancelar,Mandar',
    `la respuesta a una pregunta, con su caja y a quién le llega (${suyos})`,
  );
  await revisada(marco, 'equipo14-pregunta-caja', 'De tu equipo, la caja de una pregunta');
  await clicEn(`${deLaFila('Q4')} .pregunta-quita .boton-acento`);
  await mandado(marco);
  const segunda = delEquipo.respuestas[1];
  leida = await leer(marco);
  dice(
    segunda?.id === 'Q4' &&
      segunda.eleccion === 'no' &&
      segunda.texto?.includes('sólo se habló de bancos') &&
      laFila(leida, 'Q4 ').botones === '',
    `con lo que escribió, y ya no ofrece sus botones (${JSON.stringify(segunda)})`,
  );
}

/** La hoja de un pendiente: lo que dice de él, a quién le llega lo que se escriba y qué ofrece. */
const leerHoja = ({ js }: Marco) =>
  js(() => {
    const limpio = (e: Element) => (e.textContent ?? '').replace(/\s+/g, ' ').trim();
    const hoja = document.querySelector('#pendiente')!;
    const textos = (cual: string) =>
      [...hoja.querySelectorAll(cual)].filter(e => e.checkVisibility()).map(limpio);
    return {
      detalles: Object.fromEntries(
        [...hoja.querySelectorAll('dt')].map(una => [limpio(una), limpio(una.nextElementSibling!)]),
      ),
      pie: textos('#pendiente-pie').join(),
      mensaje: textos('#pendiente-mensaje').join(),
      botones: textos('.hoja-acciones button, #pendiente-botones button').join(),
      caja: textos('#platica-distancia').length > 0,
    };
  });

async function suHoja(marco: Marco): Promise<void> {
  const { js, dice, clicEn, hasta } = marco;
  await clicEn(`${deLaFila('P9')} .boton-titulo`);
  let hoja = await leerHoja(marco);
  const terminos = Object.keys(hoja.detalles).slice(0, 3);
  dice(
    terminos[0] === 'Es de' &&
      hoja.detalles['Es de']?.includes(`La compu de ${TITULAR}: lo que contestes regresa allá`) &&
      hoja.botones === 'Platicarlo' &&
      hoja.pie.includes('le escribe a su asistente'),
    `la hoja del pendiente dice de quién es, y sin recomendación sólo trae «Platicarlo» (${terminos}; ${hoja.pie})`,
  );
  await clicEn('#pendiente-platicar');
  await escribir(
    js,
    '#platica-distancia-texto',
    'Sí la firmó: me la mandó el contador el 3 de noviembre.',
  );
  hoja = await leerHoja(marco);
  dice(
    hoja.caja &&
      hoja.pie.includes(`Le llega al asistente de ${LA_COMPU}; si está apagada, al prenderse`),
    `«Platicarlo» abre su caja y dice a quién le llega (${hoja.pie})`,
  );
  await revisada(
    marco,
    'equipo14-hoja-platicarlo',
    'La hoja de un pendiente de otra compu, con «Platicarlo»',
  );
  await clicEn('#platica-distancia-mandar');
  await hasta(`document.querySelector('#pendiente-mensaje').textContent.startsWith('Mandado')`);
  hoja = await leerHoja(marco);
  const tercera = delEquipo.respuestas[2];
  const enQueVa = hoja.detalles['Tu equipo'];
  dice(
    tercera?.id === 'P9' &&
      tercera.eleccion === 'platica' &&
      hoja.mensaje.includes(`Mandado: le llega al asistente de ${LA_COMPU}`) &&
      enQueVa?.includes('Le escribiste a su asistente'),
    `lo que escribió sale para su asistente, y la hoja lo dice (${hoja.mensaje} | ${enQueVa})`,
  );
  await marco.foto('equipo14-hoja-mandado');
  await pinta(marco, LA_ENCARGADA, yaLeContestaron());
  await js(() => document.querySelector('#pendiente-cuerpo')!.scrollTo({ top: 10_000 }));
  await revisada(
    marco,
    'equipo14-hoja-contestada',
    'Lo que contestó el asistente de la otra compu',
  );
  await clicEn('#pendiente .hoja-cabeza [aria-label="Cerrar"]');
}

async function comoAuxiliar(marco: Marco): Promise<void> {
  const { js, dice, clicEn } = marco;
  await js('cerrarTodo()');
  await pinta(marco, EL_AUXILIAR);
  const nada = await js(() => {
    const cuenta = document.querySelector('#cuenta-de-equipo')!;
    const detalle = cuenta.nextElementSibling!;
    detalle.scrollIntoView({ block: 'center' });
    const [suyo, deLaCuenta] = [detalle, cuenta].map(uno => {
      const { color, backgroundColor } = getComputedStyle(uno);
      return `${color} en ${backgroundColor}`;
    });
    return { dice: detalle.textContent, iguales: suyo === deLaCuenta, suyo };
  });
  dice(
    nada.dice === 'nada por contestar' && nada.iguales,
    `sin nada suyo, lo dice en gris, como su número: no es un aviso (${JSON.stringify(nada)})`,
  );
  await marco.foto('fixforma14-nada-por-contestar');
  await pinta(marco, EL_AUXILIAR, conPasada());
  let leida = await leer(marco);
  const suya = tarjeta(leida, 'pasada');
  dice(
    suya?.dice === 'Te pasaron una pregunta · 1' &&
      suya.boton === 'Verla' &&
      !tarjeta(leida, 'deEquipo'),
    `al auxiliar sólo lo espera la pregunta que le pasaron (${lasTarjetas(leida)})`,
  );
  await clicEn('[data-clave="pasada"] button');
  leida = await leer(marco);
  const [primera] = leida.filas;
  dice(
    primera?.titulo.startsWith('Q6 ') &&
      primera.chips.includes(`Te la pasó ${TITULAR}`) &&
      primera.botones === 'Así,Platicarlo' &&
      !leida.filas.some(({ titulo, botones }) => /^P\d+ /.test(titulo) && botones.includes('Así')),
    `la suya va primero, con sus botones; los pendientes del encargado, sin «Así» (${primera?.titulo}; ${primera?.chips}; ${primera?.botones})`,
  );
  await revisada(
    marco,
    'equipo14-auxiliar-pasada',
    'De tu equipo, como auxiliar con una pregunta que le pasaron',
  );
  await js('cerrarTodo()');
}

async function pasarsela(marco: Marco): Promise<void> {
  const { js, dice, lee, clicEn, hasta } = marco;
  const CAJA = '#mensajes .pregunta[data-id="Q21"] .pregunta-equipo';
  const toma = async (nombre: string, lugar: string) => {
    await js(cual => document.querySelector(cual)!.scrollIntoView({ block: 'end' }), CAJA);
    await revisada(marco, nombre, lugar);
  };
  const laCaja = async () => {
    const caja = await lee(CAJA);
    const nota = (await lee(`${CAJA} .nota`))?.texto ?? '';
    return { nota, botones: caja?.botones.map(([texto]) => texto).join() };
  };
  await pinta(marco, LA_TITULAR, SIN_COMPUS, { preguntas: [Q21] });
  const quienPuede = await laCaja();
  dice(
    quienPuede.nota === 'La puedes contestar tú, o quien dirige la auditoría desde su compu.' &&
      quienPuede.botones === 'Pasársela a…',
    `la pregunta del asistente dice quién puede contestarla, con «Pasársela a…» (${JSON.stringify(quienPuede)})`,
  );
  await toma('equipo14-pasarsela', 'La tarjeta de una pregunta, con quién puede contestarla');

  await clicEn(`${CAJA}-botones button`);
  const { botones } = await laCaja();
  dice(
    botones === [ENCARGADA, AUXILIAR, 'Cancelar', 'Pasársela'].join(),
    `«Pasársela a…» pregunta a quién, con la gente de esa auditoría, y un solo botón principal (${botones})`,
  );
  const medidas = await js((cual: string) => {
    const caja = document.querySelector(cual)!;
    const fila = caja.querySelector('.hoja-acciones')!;
    const [uno, otro] = [...fila.querySelectorAll('button')].map(e => e.getBoundingClientRect());
    const anchos = [...caja.querySelectorAll('[role="radio"]')].map(e => e.getBoundingClientRect());
    return {
      juntos: Math.abs(uno!.top - otro!.top) <= 2,
      izquierda: Math.round(uno!.left - fila.getBoundingClientRect().left),
      anchos: anchos.map(({ width }) => Math.round(width)),
    };
  }, CAJA);
  dice(
    medidas.juntos &&
      medidas.izquierda <= 1 &&
      medidas.anchos.length === 2 &&
      medidas.anchos[0] === medidas.anchos[1],
    `«Cancelar» y «Pasársela», juntos en un renglón y a la izquierda; y las personas, del mismo ancho (${JSON.stringify(medidas)})`,
  );
  await toma('equipo14-pasarsela-a-quien', 'La tarjeta de una pregunta, «¿A quién se la pasas?»');

  await clicEn(`${CAJA} [role="radio"]:last-child`);
  const elegida = await js(
    cual => [...document.querySelectorAll(cual)].map(una => una.textContent).join(),
    `${CAJA} [role="radio"][aria-checked="true"]`,
  );
  dice(elegida === AUXILIAR, `la persona elegida queda marcada (${elegida})`);
  await clicEn(`${CAJA} .hoja-acciones .boton-acento`);
  await hasta(`!document.querySelector('${CAJA} .pregunta-quita')`);
  const pasada = await laCaja();
  const [laPasada, ...otras] = delEquipo.pasadas;
  dice(
    otras.length === 0 &&
      laPasada?.id === 'Q21' &&
      laPasada.a === COMPU_AUXILIAR &&
      pasada.nota.startsWith(`Se la pasaste a ${AUXILIAR}: su respuesta llega aquí`) &&
      pasada.botones === 'Pasársela a otra persona…,Ya no pasársela',
    `ya pasada, lo dice, con cómo cambiarlo (${JSON.stringify(pasada)})`,
  );
  await toma('equipo14-pasada', 'La tarjeta de una pregunta, ya pasada');
}

async function loDemas(marco: Marco): Promise<void> {
  const { js, dice, lee, clicEn } = marco;
  await pinta(marco, LA_ENCARGADA);
  // Como al abrir la auditoría, ya sin la pregunta.
  await js("reiniciarChat(), mostrar('asistente')");
  const texto = `La revisión de hoy la hace ${TITULAR}, en su compu. Si no puede, le toca a ésta. ${COPIAS_AL_DIA}`;
  await js(aviso => window.avisarRutina(aviso), { tipo: 'otra' as const, texto });
  const aviso = await lee('#aviso-rutina');
  dice(
    aviso?.seVe &&
      aviso.texto.includes(`la hace ${TITULAR}`) &&
      aviso.texto.includes('Tus copias de las carpetas sí se ponen al día aquí: copiar no gasta.'),
    `la revisión de hoy la hace otra compu: el letrero dice que las copias de aquí sí se ponen al día (${aviso?.texto})`,
  );
  await traer(marco, '#aviso-rutina');
  await revisada(
    marco,
    'equipo14-copias-al-dia',
    'La revisión de hoy la hace otra compu, y las copias de aquí al día',
  );
  await clicEn('#aviso-rutina button');

  const { pedidoAlCliente } = PANEL;
  const copiado = { quien: TITULAR, cuando: hace(125) };
  await pinta(marco, LA_ENCARGADA, ejemplo(), {
    pedidoAlCliente: { ...pedidoAlCliente!, correo: { ...pedidoAlCliente!.correo, copiado } },
  });
  await clicEn('#lista-cliente .plegable-boton');
  const correo = await js(() =>
    ['#correo-como-va', '#correo-copiar', '#correo-mandado']
      .map(cual => document.querySelector(cual))
      .map(uno => (uno?.checkVisibility() ? uno.textContent!.trim() : '')),
  );
  const leida = await leer(marco);
  dice(
    correo[0] === `Lo copió ${TITULAR} hace 2 h 5 min` &&
      correo[1] === 'Copiarlo otra vez' &&
      correo[2] === 'Ya lo mandé' &&
      !tarjeta(leida, 'correo'),
    `el correo de la semana que copió otra persona lo dice, con cuándo, y ya no espera a nadie (${JSON.stringify(correo)})`,
  );
  await traer(marco, '#correo-como-va');
  await revisada(
    marco,
    'equipo14-correo-copiado',
    'El correo de la semana, ya copiado por otra persona',
  );
  await js('cerrarTodo()');

  await pinta(marco, LA_ENCARGADA, null);
  const nada = await leer(marco);
  dice(
    nada.escondida && !tarjeta(nada, 'deEquipo') && !tarjeta(nada, 'pasada'),
    `sin nada de otra compu, ni la sección ni su tarjeta (${lasTarjetas(nada)})`,
  );

  await pinta(marco, LA_ENCARGADA, conMuchas());
  await enLasDos(marco, async sufijo => {
    if (!sufijo) return;
    await clicEn('[data-clave="deEquipo"] button');
    await revisada(marco, `equipo14-muchas${sufijo}`, 'De tu equipo, con nombres largos');
  });
}

export const deEquipo = recorrido({ nombre: 'de-equipo', etiqueta: 'equipo14' }, async marco => {
  const { parte, pon } = marco;
  pon(delEquipo, { respuestas: [], pasadas: [] });
  await parte('lo que espera', () => loQueEspera(marco));
  await parte('contestarles', () => contestarles(marco));
  await parte('la hoja de un pendiente', () => suHoja(marco));
  await parte('como auxiliar', () => comoAuxiliar(marco));
  await parte('pasársela a otra persona', () => pasarsela(marco));
  await parte('lo demás', () => loDemas(marco));
});
