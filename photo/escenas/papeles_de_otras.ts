// Los papeles que lleva otra compu de la auditoría, en las listas de quien la dirige: qué se le puede pedir a cada uno,
// su hoja «Revisar», y cómo los ve un auxiliar.

import type { WhoAmI } from '../../app/cimientos/nube/comun/registros.ts';
import type { EstadoDePapel, LoQueParece, Papel } from '../../app/cimientos/panel/comun/avance.ts';
import type { VisorRecord } from '../../app/cimientos/panel/comun/registro.ts';
import { foto as delPanel } from '../../app/cimientos/panel/principal/ejemplo.ts';
import { type DeOtraCompu, juntoParaElVisor } from '../../app/equipo/comparacion/comun/panel.ts';
import { ejemplo, TITULAR } from '../../app/equipo/entre_compus/comun/ejemplo.ts';
import { deOtraDe } from '../../app/equipo/entre_compus/comun/quien.ts';
import type { Espera, PapelDeOtra } from '../../app/equipo/entre_compus/comun/registros.ts';
import { paraElVisor } from '../../app/equipo/entre_compus/comun/visor.ts';
import { foto as delEquipo } from '../../app/equipo/entre_compus/principal/ejemplo.ts';
import { vistaTablero } from '../../app/fila/tablero/comun/vista.ts';
import { juntas } from '../../app/papeles/mejoras/comun/juntas.ts';
import { todas } from '../../app/papeles/mejoras/comun/leer.ts';
import { CORRECCIONES } from '../ejemplo_correcciones.ts';
import { EL_AUXILIAR, LA_ENCARGADA, RUBROS } from '../ejemplo_equipo.ts';
import { PANEL } from '../ejemplo_panel.ts';
import { TABLERO } from '../ejemplo_tablero.ts';
import { type Corrida, crearDice, type Escena, enLasDos, hasta, revisada } from '../escena.ts';

const LA_COMPU = `la compu de ${TITULAR}`;
const papel = (rubro: string, nombre: string, estado: EstadoDePapel, mas: Partial<Papel> = {}) => ({
  ...{ rubro, nombre, estado },
  ...mas,
});

/** Lo que lleva la otra compu aquí sigue por hacer. */
const PAPELES: Papel[] = [
  papel('500', 'Arqueo de caja', 'pendiente'),
  papel('500', 'Confirmaciones bancarias', 'pendiente'),
  papel('500', 'Revisión de bancos', 'pendiente'),
  papel('500', 'Fondos fijos de caja', 'pendiente'),
  papel('500', 'Conciliaciones bancarias', 'espera', {
    nota: 'Falta el estado de cuenta de noviembre.',
  }),
  papel('1500', 'Antigüedad de saldos', 'pendiente'),
  papel('1500', 'Confirmaciones de clientes', 'pendiente'),
  papel('1500', 'Estimación de cuentas incobrables', 'pendiente'),
  papel('1500', 'Integración de clientes', 'listo', {
    ...{ corrida: 'foto-equipo14b', nota: 'Pasó su revisión sin observaciones.' },
  }),
  papel('500', 'Corte de cheques', 'pendiente'),
];

function laDeLaura(): Espera {
  const espera = ejemplo();
  espera.compus[0]!.por_hacer = [{ id: 'KA1B2C3D4E70', rubro: '500', nombre: 'Corte de cheques' }];
  return espera;
}

/** Cuarenta papeles de nombre largo, en la compu de alguien con nombre largo. */
function conCuarenta(): Espera {
  const espera = ejemplo();
  const [una] = espera.compus;
  const [listo] = una!.papeles!;
  const nombre =
    'Propiedad, gravámenes y seguros de los inmuebles arrendados en Guanajuato, Querétaro y San Luis Potosí';
  const estados = ['listo', 'espera', 'por_instruir', 'por_corregir'];
  const papeles = Array.from(
    { length: 40 },
    (_, i): PapelDeOtra => ({
      ...{ ...listo!, id: `K${String(i).padStart(11, '0')}`, nombre: `${nombre} ${i + 1}` },
      ...{ estado: estados[i % 4]!, rubro: i % 2 ? '500' : '1500' },
      nota: 'Falta el avalúo de $12,345,678.90 que el perito entrega con sus anexos firmados en cada hoja.',
    }),
  );
  Object.assign(una!, { persona: 'María del Carmen Villaseñor Etcheverry de la Garza', papeles });
  return espera;
}

/** Las secciones que armó la otra compu: se ven aquí, y lo que les toca a sus archivos se hace allá. */
function fondoDeLaura() {
  const de = deOtraDe(laDeLaura().compus[0]!);
  const comentario = {
    ...{ tipo: 'comentario', id: 'M1', fecha: '2026-10-08T16:00:00.000Z', rubro: '500' },
    ...{ papel: 'Revisión de bancos', quien: TITULAR },
    texto: 'Que la cédula traiga el saldo en libros a la izquierda.',
  };
  const comparado = { estado: 'emparejado', por: ['nombre'] };
  const contra = {
    papeles: [
      {
        ...{ id: 'C1', rubro: '500', papel: 'Revisión de bancos', pareja: comparado },
        comparacion: { estado: 'igual', diferencias: [], solo_uno: [] },
      },
    ],
  } as unknown as NonNullable<DeOtraCompu['datos']>;
  return {
    contraEquipo: juntoParaElVisor(null, '2026', [{ de, datos: contra }]),
    mejoras: juntas([], [{ de, lista: todas(JSON.stringify(comentario)) }]),
    pedirEquipo: {
      ...{ cosas: ['Un archivo con contraseña'], mandado: null, deOtra: de },
      texto: 'Hola, equipo:\n\n- La contraseña de “Nómina diciembre.xlsx”.\n\n¡Gracias!',
    },
  };
}

interface Como {
  mas?: Partial<VisorRecord>;
  espera?: Espera | null;
  parece?: Record<string, LoQueParece>;
}

async function pinta(
  { js }: Corrida,
  yo: WhoAmI,
  { espera = laDeLaura(), mas, parece }: Como = {},
) {
  const [una] = espera?.compus ?? [];
  const suyos = (una?.papeles ?? []).map(p => ({ ...p, persona: una!.persona }));
  const terminado = ({ estado }: PapelDeOtra) => estado === 'listo' || estado === 'revisado';
  const equipo = paraElVisor(
    {
      ...{ estado: { activo: true }, espera },
      llevan: suyos.filter(p => !terminado(p)),
      hechos: suyos.filter(terminado),
      reparto: espera ? [{ rubro: '500', papel: 'Corte de cheques', persona: TITULAR }] : [],
    },
    () => '',
  );
  const tablero = vistaTablero(TABLERO, null, null)!;
  const medido = { ...tablero.papeles[0]!, rubro: '500', papel: 'Revisión de bancos' };
  delPanel.visor = {
    ...PANEL,
    ...{ avance: { ...PANEL.avance!, rubros: RUBROS, papeles: PAPELES }, corridas: [] },
    pendientes: { abiertas: [], resueltas: 0, cerradas: [], vara: null, recomendada: null },
    ...{ preguntas: [], equipo, correcciones: { ...CORRECCIONES, yo, esEncargado: false } },
    ...{ pareceDeOtras: parece ?? null, tablero: { ...tablero, papeles: [medido] } },
    ...mas,
  };
  await js('varemo.visor().then(pintarVisor)');
}

/** Los renglones de una lista, con lo que dice y lo que ofrece cada uno. */
const lista = ({ js }: Corrida, id: string) =>
  js(cual => {
    const seccion = document.querySelector<HTMLElement>(cual)!;
    const limpio = (e: Element | null | undefined) =>
      (e?.textContent ?? '').replace(/\s+/g, ' ').trim();
    const todos = (de: Element, cuales: string) =>
      [...de.querySelectorAll<HTMLElement>(cuales)].filter(e => !e.closest('[hidden]')).map(limpio);
    return {
      escondida: seccion.hidden,
      cuenta: limpio(seccion.querySelector('.cuenta')),
      filas: [...seccion.querySelectorAll('.filas > .fila-papel')].map(fila => ({
        nombre: limpio(fila.querySelector('.nombre-papel')),
        deOtra: fila.classList.contains('de-otra-compu'),
        chips: todos(fila, '.chip'),
        notas: todos(fila, '.nota-papel').join(' | '),
        botones: todos(fila, ':scope > :is(.botones-tarjeta, .papel-derecha) > button'),
      })),
    };
  }, id);
type Fila = Awaited<ReturnType<typeof lista>>['filas'][number];

const abrir = async ({ js, clicEn }: Corrida, id: string) => {
  const boton = `${id} .plegable-boton`;
  if (await js(`document.querySelector('${boton}').ariaExpanded !== 'true'`)) await clicEn(boton);
  await js(cual => document.querySelector(cual)!.scrollIntoView({ block: 'start' }), id);
};
const cerrar = ({ clicEn }: Corrida, id: string) => clicEn(`${id} .plegable-boton`);

/** El renglón de ese papel de la otra compu, marcado para picarle a sus botones. */
async function filaDe({ js }: Corrida, id: string, nombre: string): Promise<string> {
  await js(
    (donde, cual) => {
      document.querySelector('[data-foto]')?.removeAttribute('data-foto');
      const filas = [...document.querySelectorAll<HTMLElement>(`${donde} .filas > .fila-papel`)];
      const suya = filas.find(f => f.querySelector('.nombre-papel')?.textContent === cual)!;
      suya.dataset.foto = '';
      suya.scrollIntoView({ block: 'center' });
    },
    id,
    nombre,
  );
  return '[data-foto]';
}
const deEsa = (filas: readonly Fila[], nombre: string) => filas.find(f => f.nombre === nombre);
const lee = ({ js }: Corrida, selector: string) =>
  js(
    cual => (document.querySelector(cual)?.textContent ?? '').replace(/\s+/g, ' ').trim(),
    selector,
  );
const escribe = ({ js }: Corrida, campo: string, texto: string) =>
  js(
    (donde, dice) => {
      const caja = document.querySelector<HTMLTextAreaElement>(donde)!;
      caja.value = dice;
      caja.dispatchEvent(new Event('input', { bubbles: true }));
    },
    campo,
    texto,
  );

async function comoEncargada(corrida: Corrida, sufijo: string): Promise<void> {
  const dice = crearDice('equipo14b');
  const { js, clicEn } = corrida;
  const toma = (nombre: string, lugar: string) =>
    revisada(corrida, `equipo14b-${nombre}${sufijo}`, lugar);
  const ofrece = (filas: readonly Fila[], nombre: string, botones: string, mas = '') => {
    const fila = deEsa(filas, nombre);
    const todo = [...(fila?.chips ?? []), fila?.notas].join(' | ');
    dice(
      fila?.botones.join() === botones && todo.includes(mas),
      `${nombre}: ${fila?.botones} (${todo})`,
    );
  };

  await pinta(corrida, LA_ENCARGADA);
  const tarjetas = await lee(corrida, '#te-espera-filas');
  dice(
    tarjetas.includes('Para revisar · 3') && tarjetas.includes('2 los lleva otra compu'),
    `«Para revisar» cuenta los dos que terminó la otra compu y el de ésta (${tarjetas})`,
  );
  dice(
    /Por corregir · 1.*Lo lleva otra compu de tu equipo\./.test(tarjetas),
    'y «Por corregir», lo que su revisión dejó por corregir en la otra',
  );
  await toma('te-espera', 'Lo que espera de ti, con lo de otra compu');

  await abrir(corrida, '#lista-revisar');
  let { filas } = await lista(corrida, '#lista-revisar');
  dice(
    filas.map(({ nombre, deOtra }) => `${nombre}${deOtra ? '*' : ''}`).join() ===
      'Integración de clientes,Confirmaciones bancarias*,Arqueo de caja*,Antigüedad de saldos*',
    `primero el de esta compu; después, los tres de la otra (${filas.map(f => f.nombre)})`,
  );
  ofrece(filas, 'Arqueo de caja', 'Mejorar,Abrir,Revisar', `En ${LA_COMPU}`);
  ofrece(filas, 'Confirmaciones bancarias', 'Ver en “De tu equipo”', 'Por corregir');
  ofrece(
    filas,
    'Antigüedad de saldos',
    'Mejorar,Abrir,Qué cambió,Revisar',
    'Ya corregido: listo para aprobar',
  );
  await toma('para-revisar', 'Para revisar, con lo que lleva otra compu');

  await clicEn(`${await filaDe(corrida, '#lista-revisar', 'Arqueo de caja')} .boton-acento`);
  await hasta(js, `document.querySelector('#aprobar').checkVisibility()`);
  const hoja = await lee(corrida, '#aprobar');
  const sub = await lee(corrida, '#aprobar-sub');
  dice(
    sub.endsWith(`en ${LA_COMPU}`) &&
      hoja.includes(`Queda aprobado con tu nombre en ${LA_COMPU}, que tiene el papel`) &&
      (await js<boolean>(`!document.querySelector('#aprobar-quien').checkVisibility()`)),
    `«Revisar» abre su hoja y dice dónde queda aprobado (${sub})`,
  );
  await toma('aprobar', 'La hoja «Revisar» de un papel de otra compu');
  await clicEn('#aprobar-papel .boton-vidrio');
  await clicEn('#aprobar-fuentes .sub-boton');
  await clicEn('#aprobar-fuentes-filas .boton-vidrio');
  await hasta(js, `document.querySelectorAll('#aprobar .llegada-abierta').length === 2`);
  dice(
    delEquipo.abiertos.map(({ id, i }) => `${id}${i ?? ''}`).join() ===
      'KA1B2C3D4E5F,KA1B2C3D4E5F0',
    `se abren su copia y su fuente (${JSON.stringify(delEquipo.abiertos)})`,
  );
  await js(`document.querySelector('#aprobar-cuerpo').scrollTop = 1e4`);
  await escribe(corrida, '#aprobar-nota', 'Revisado contra el arqueo firmado.');
  await toma('aprobar-nota', 'La hoja «Revisar» de otra compu, con su nota');
  await clicEn('#aprobar-boton');
  await hasta(js, `document.querySelector('#aprobar-sigue').checkVisibility()`);
  const ultima = () => delEquipo.respuestas.at(-1);
  dice(
    ultima()?.eleccion === 'aprobar' &&
      ultima()?.id === 'KA1B2C3D4E5F' &&
      ultima()?.texto?.includes('arqueo firmado'),
    `el aprobado sale hacia la compu que tiene el papel, con su nota (${JSON.stringify(ultima())})`,
  );
  await clicEn('#aprobar-acabar');
  ({ filas } = await lista(corrida, '#lista-revisar'));
  ofrece(filas, 'Arqueo de caja', 'Abrir', `Lo aprobaste: se aplica al llegar a ${LA_COMPU}`);
  await filaDe(corrida, '#lista-revisar', 'Arqueo de caja');
  await toma('aprobado', 'Para revisar, un papel de otra compu ya aprobado desde aquí');
  await cerrar(corrida, '#lista-revisar');

  await abrir(corrida, '#lista-falta');
  const faltan = await lista(corrida, '#lista-falta');
  dice(faltan.cuenta.startsWith('3'), `«Les falta» los cuenta todos (${faltan.cuenta})`);
  const NOTA = 'Falta el estado de cuenta de diciembre';
  ofrece(faltan.filas, 'Revisión de bancos', '¿Ya llegó? Revisarlo,Aclarar', NOTA);
  const YA = `Pediste revisar si ya llegó: se pide al llegar a ${LA_COMPU}`;
  ofrece(faltan.filas, 'Confirmaciones de clientes', '', YA);
  await toma('les-falta', 'Les falta, con lo que espera en otra compu');
  const bancos = await filaDe(corrida, '#lista-falta', 'Revisión de bancos');
  await clicEn(`${bancos} .boton-acento`);
  const pregunta = await lee(corrida, `${bancos} > .pregunta-quita`);
  dice(
    pregunta.includes(`¿Revisarlo en ${LA_COMPU}?`) &&
      /Del límite de .*, no del tuyo\. \S.* de su semana\./.test(pregunta) &&
      pregunta.includes('Se pide en cuanto se prenda'),
    `antes de pedirlo dice qué hará, dónde y de qué límite gasta (${pregunta})`,
  );
  await toma('ya-llego', 'Les falta, «¿Revisarlo?» en otra compu');
  await clicEn(`${bancos} .pregunta-quita .boton-texto`);
  await clicEn(`${bancos} .botones-tarjeta > :last-child`);
  const aclarar = await lee(corrida, `${bancos} > .pregunta-quita`);
  dice(
    aclarar.includes(`¿Mandarlo en ${LA_COMPU}?`) && /Cancelar.*Mandar$/.test(aclarar),
    `«Aclarar» trae su caja (${aclarar})`,
  );
  await toma('aclarar', 'Les falta, «Aclarar» lo de otra compu');
  await clicEn(`${bancos} .pregunta-quita .boton-texto`);
  await cerrar(corrida, '#lista-falta');

  await abrir(corrida, '#lista-instruir');
  const instruir = await lista(corrida, '#lista-instruir');
  ofrece(instruir.filas, 'Estimación de cuentas incobrables', 'Instruir');
  const suyo = await filaDe(corrida, '#lista-instruir', 'Estimación de cuentas incobrables');
  await clicEn(`${suyo} .boton-acento`);
  await toma('instruir', 'Por instruir, «¿Instruir?» en otra compu');
  await clicEn(`${suyo} .pregunta-quita .boton-acento`);
  await hasta(js, `!document.querySelector('#lista-instruir .pregunta-quita')`);
  dice(ultima()?.eleccion === 'instruir', 'y sale hacia la compu que tiene el papel');
  await cerrar(corrida, '#lista-instruir');

  // Hecho de nuevo: dice cuánto hace de cada copia.
  await pinta(corrida, LA_ENCARGADA);
  await abrir(corrida, '#lista-destraba');
  const destraba = await lee(corrida, '#lista-destraba');
  dice(
    destraba.includes(`· en ${LA_COMPU}`) && destraba.includes('Verlo'),
    `«Lo que más destraba» junta lo de las dos compus (${destraba})`,
  );
  await toma('destraba', 'Lo que más destraba, con lo de otra compu');
  await cerrar(corrida, '#lista-destraba');

  await abrir(corrida, '#lista-de-equipo');
  const lleva = await lee(corrida, '.de-equipo-lleva');
  dice(
    lleva.endsWith('Para revisar · 2Les falta · 2Por instruir · 1'),
    `«De tu equipo» dice lo que además lleva esa compu (${lleva})`,
  );
  await clicEn('#de-equipo-copias > summary');
  const copias = await lee(corrida, '#de-equipo-copias');
  dice(
    copias.includes('aquí, hace 35 min') && copias.includes('5 sin revisar'),
    `y cuándo copió sus carpetas cada compu (${copias})`,
  );
  await js(`document.querySelector('.de-equipo-lleva').scrollIntoView({ block: 'start' })`);
  await toma('copias', 'De tu equipo, lo que además lleva y las copias de las carpetas');
  await clicEn('#de-equipo-copias > summary');
  await cerrar(corrida, '#lista-de-equipo');

  await enSuRubro(corrida, toma, ofrece);
}

async function enSuRubro(
  corrida: Corrida,
  toma: (nombre: string, lugar: string) => Promise<void>,
  ofrece: (filas: readonly Fila[], nombre: string, botones: string, mas?: string) => void,
): Promise<void> {
  const dice = crearDice('equipo14b');
  const { js, clicEn } = corrida;
  await abrir(corrida, '#visor-rubros');
  await clicEn('[data-rubro="500"] > button');
  const { filas } = await lista(corrida, '#papeles');
  ofrece(filas, 'Revisión de bancos', 'Ver en “Les falta”', `En ${LA_COMPU}`);
  ofrece(filas, 'Arqueo de caja', 'Abrir,Ver en “Para revisar”', `Lo hizo ${TITULAR}`);
  ofrece(filas, 'Confirmaciones bancarias', 'Ver en “Para revisar”');
  ofrece(filas, 'Fondos fijos de caja', 'Abrir', `Lo aprobó ${TITULAR}`);
  ofrece(filas, 'Corte de cheques', 'Hacer,Pedírselo a su compu', `Le toca a ${TITULAR}`);
  await toma('rubro', 'Un rubro, con papeles que lleva otra compu');
  const corte = await filaDe(corrida, '#papeles', 'Corte de cheques');
  await clicEn(`${corte} .papel-derecha > .boton-vidrio:nth-child(2)`);
  const pregunta = await lee(corrida, `${corte} .pregunta-quita`);
  dice(
    pregunta.includes(`¿Hacer en ${LA_COMPU}?`) && pregunta.includes('no del tuyo'),
    `el que le toca a otra persona se le puede pedir a su compu (${pregunta})`,
  );
  await toma('hacer-en-su-compu', 'Un rubro, «¿Hacer en su compu?»');
  await clicEn(`${corte} .pregunta-quita .boton-acento`);
  await hasta(js, `!document.querySelector('#papeles .pregunta-quita')`);
  const pedido = delEquipo.respuestas.at(-1);
  dice(
    pedido?.eleccion === 'hacer' && pedido.id === 'KA1B2C3D4E70',
    `y sale hacia la compu de esa persona (${JSON.stringify(pedido)})`,
  );
  await clicEn('#papeles-cerrar');
  await cerrar(corrida, '#visor-rubros');
}

async function loDeFondo(corrida: Corrida, sufijo: string): Promise<void> {
  const dice = crearDice('equipo14b');
  const { js } = corrida;
  await pinta(corrida, LA_ENCARGADA, { mas: fondoDeLaura() });
  const secciones = [
    ['#lista-equipo', 'contra-equipo', `Lo comparó ${LA_COMPU}`, 'Ver'],
    ['#lista-mejoras', 'mejoras', `· en ${LA_COMPU}`, 'Deshacer'],
    ['#lista-pedir-equipo', 'pedir-equipo', `Lo armó ${LA_COMPU}`, 'Ya lo mandé'],
  ] as const;
  for (const [id, nombre, deQuien, seHaceAlla] of secciones) {
    await abrir(corrida, id);
    const leido = await lee(corrida, id);
    const botones = await js(
      cual =>
        [...document.querySelectorAll<HTMLElement>(`${cual} button`)]
          .filter(uno => uno.checkVisibility())
          .map(uno => uno.textContent),
      id,
    );
    dice(
      leido.includes(deQuien) && !botones.includes(seHaceAlla),
      `${nombre} de la otra compu dice de quién es, sin «${seHaceAlla}» (${leido} · ${botones})`,
    );
    await revisada(corrida, `equipo14b-${nombre}${sufijo}`, `${nombre}, de otra compu`);
    await cerrar(corrida, id);
  }
}

async function losDemas(corrida: Corrida, sufijo: string): Promise<void> {
  const { js } = corrida;
  const dice = crearDice('equipo14b');
  const toma = (nombre: string, lugar: string) =>
    revisada(corrida, `equipo14b-${nombre}${sufijo}`, lugar);
  await pinta(corrida, EL_AUXILIAR);
  await abrir(corrida, '#lista-falta');
  const fila = deEsa((await lista(corrida, '#lista-falta')).filas, 'Revisión de bancos');
  dice(
    fila?.botones.length === 0 &&
      fila.notas.includes(`Lo atiende quien dirige la auditoría, o ${TITULAR} en su compu.`),
    `a un auxiliar le salen para ver, y dice quién los atiende (${JSON.stringify(fila)})`,
  );
  await toma('auxiliar', 'Les falta, como auxiliar, con lo de otra compu');
  await cerrar(corrida, '#lista-falta');

  await pinta(corrida, LA_ENCARGADA, { espera: null });
  await abrir(corrida, '#lista-falta');
  const { filas } = await lista(corrida, '#lista-falta');
  dice(
    filas.map(({ nombre }) => nombre).join() === 'Conciliaciones bancarias',
    `sin nada de otra compu, las listas quedan como antes (${filas.map(f => f.nombre)})`,
  );
  await cerrar(corrida, '#lista-falta');

  const terminados = () => js(() => Number(document.querySelector('#avance-listos')!.textContent));
  const antes = await terminados();
  const aprobado = { rubro: '500', papel: 'Fondos fijos de caja', estado: 'revisado' };
  const hechos = [{ ...aprobado, persona: TITULAR }];
  const deLaura = { estado: { activo: true }, llevan: [], hechos, reparto: [] };
  const equipo = paraElVisor({ ...deLaura, espera: null }, () => '');
  await pinta(corrida, LA_ENCARGADA, { espera: null, mas: { equipo } });
  const ahora = await terminados();
  dice(
    ahora === antes + 1,
    `el que otra compu aprobó cuenta aquí como terminado, una sola vez (${antes} → ${ahora})`,
  );

  await pinta(corrida, LA_ENCARGADA, { espera: conCuarenta() });
  await abrir(corrida, '#lista-revisar');
  await toma('cuarenta', 'Para revisar, con cuarenta papeles de nombre largo');
  await cerrar(corrida, '#lista-revisar');
  await abrir(corrida, '#lista-falta');
  await toma('cuarenta-falta', 'Les falta, con cuarenta papeles de nombre largo');
  await cerrar(corrida, '#lista-falta');
}

export const papelesDeOtras: Escena = {
  nombre: 'papeles-de-otras',
  async tomar(corrida) {
    const { js } = corrida;
    await enLasDos(corrida, async sufijo => {
      delEquipo.respuestas.length = 0;
      delEquipo.abiertos.length = 0;
      await js('localStorage.removeItem("varemo-fuentes-abiertas")');
      await comoEncargada(corrida, sufijo);
      await loDeFondo(corrida, sufijo);
      await losDemas(corrida, sufijo);
      await js('cerrarTodo()');
    });
    delPanel.visor = null;
    await js('varemo.visor().then(pintarVisor)');
    await js('reiniciarChat()');
  },
};
