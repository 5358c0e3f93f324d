// Los papeles que lleva otra compu de la auditoría, en las listas de quien la dirige: qué se le puede pedir a cada uno,
// su hoja «Revisar», y cómo los ve un auxiliar.

import { EL_AUXILIAR, enVariasCompus, LA_ENCARGADA } from '../../../photo/ejemplo_equipo.ts';
import { TABLERO } from '../../../photo/ejemplo_tablero.ts';
import { escribir, revisada } from '../../../photo/escena.ts';
import { enLasDos, type Marco, recorrido } from '../../../photo/marco.ts';
import type { WhoAmI } from '../../cimientos/nube/comun/registros.ts';
import type { EstadoDePapel, Papel } from '../../cimientos/panel/comun/avance.ts';
import type { VisorRecord } from '../../cimientos/panel/comun/registro.ts';
import type { TeamCountList } from '../../distancia/conteos/comun/registros.ts';
import { foto as losConteos } from '../../distancia/conteos/principal/ejemplo.ts';
import { vistaTablero } from '../../fila/tablero/comun/vista.ts';
import { juntas } from '../../papeles/mejoras/comun/juntas.ts';
import { todas } from '../../papeles/mejoras/comun/leer.ts';
import { juntoParaElVisor } from '../comparacion/comun/panel.ts';
import type { ComparisonEntry } from '../comparacion/comun/registros.ts';
import { ENCARGADA, ejemplo, TITULAR } from './comun/ejemplo.ts';
import { mientras } from './comun/mientras.ts';
import { deOtraDe } from './comun/quien.ts';
import type { Espera, PapelDeOtra } from './comun/registros.ts';
import { foto as delEquipo } from './principal/ejemplo.ts';

/**
 * Lower case on purpose: the page texts carry this phrase in mid-sentence and includes() is
 * case-sensitive. Where a line starts with it, as in the folder copies of deLasDosCompus, the
 * check spells out “La compu de” instead.
 */
const LA_COMPU = `la compu de ${TITULAR}`;
/**
 * One hour in milliseconds, 60 × 60,000 = 3,600,000. The sample times are subtracted from
 * Date.now(), so “two hours ago” or “yesterday” stays true whenever the run happens.
 */
const HORA = 60 * 60_000;
/**
 * `mas` is spread last, so a caller can add optional fields such as `nota` or `corrida`, and would
 * also win over the three fixed ones.
 */
const papel = (rubro: string, nombre: string, estado: EstadoDePapel, mas: Partial<Papel> = {}) => ({
  rubro,
  nombre,
  estado,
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
    corrida: 'foto-equipo14b',
    nota: 'Pasó su revisión sin observaciones.',
  }),
  papel('500', 'Corte de cheques', 'pendiente'),
];
/**
 * One paper named in three places that must agree: the last entry of PAPELES, the `por_hacer` of
 * the other computer and the `reparto` that pinta hands out. With a different name in one of them,
 * enSuRubro would not find “Pedírselo a su compu” on that row.
 */
const CORTE = { rubro: '500', nombre: 'Corte de cheques' };
const ESTIMACION = 'Estimación de cuentas incobrables';

function laDeLaura(): Espera {
  const espera = ejemplo();
  // Replaces the whole `por_hacer` list with a single paper. Its id is the one enSuRubro expects
  // back in the last answer, so the two must change together.
  espera.compus[0]!.por_hacer = [{ id: 'KA1B2C3D4E70', ...CORTE }];
  return espera;
}

/** Cuarenta papeles de nombre largo, en la compu de alguien con nombre largo. */
function conCuarenta(): Espera {
  const espera = ejemplo();
  const [una] = espera.compus;
  // The first paper of the first computer serves as the template: each of the forty spreads it and
  // then overrides id, name, state, rubro and note, so the remaining fields stay as in the sample.
  const [listo] = una!.papeles!;
  const nombre =
    'Propiedad, gravámenes y seguros de los inmuebles arrendados en Guanajuato, Querétaro y San Luis Potosí';
  const estados = ['listo', 'espera', 'por_instruir', 'por_corregir'];
  // For i = 7 this gives id K00000000007, a name ending in 8, state estados[3] = 'por_corregir'
  // and rubro '500'. State and rubro go together: even positions are 'listo' or 'por_instruir' in
  // 1500, odd ones 'espera' or 'por_corregir' in 500, ten papers of each state.
  const papeles = Array.from(
    { length: 40 },
    (_, i): PapelDeOtra => ({
      ...listo!,
      id: `K${String(i).padStart(11, '0')}`,
      nombre: `${nombre} ${i + 1}`,
      estado: estados[i % 4]!,
      rubro: i % 2 ? '500' : '1500',
      nota: 'Falta el avalúo de $12,345,678.90 que el perito entrega con sus anexos firmados en cada hoja.',
    }),
  );
  // Writes into the computer object that `espera.compus` already holds, which is why returning
  // `espera` is enough. From here on its person is no longer TITULAR, so texts built with LA_COMPU
  // don't apply to this sample.
  Object.assign(una!, { persona: 'María del Carmen Villaseñor Etcheverry de la Garza', papeles });
  return espera;
}

/** Las secciones que armó la otra compu: se ven aquí, y lo que les toca a sus archivos se hace allá. */
function fondoDeLaura(): Partial<VisorRecord> {
  // Taken from the same sample computer that pinta receives by default, so the origin shown in
  // these sections matches the one in the lists.
  const de = deOtraDe(laDeLaura().compus[0]!);
  const ayer = new Date(Date.now() - 24 * HORA).toISOString();
  const comentario = {
    tipo: 'comentario',
    id: 'M1',
    fecha: ayer,
    rubro: '500',
    papel: 'Revisión de bancos',
    quien: TITULAR,
    texto: 'Que la cédula traiga el saldo en libros a la izquierda.',
  };
  // One pair already compared and equal, and one still waiting with no candidates. loDeFondo
  // expects “Platicarlo” exactly twice in this section, so adding or removing an entry means
  // changing that check too.
  const papeles: ComparisonEntry[] = [
    {
      id: 'C1',
      rubro: '500',
      papel: 'Revisión de bancos',
      pareja: { estado: 'emparejado', por: ['nombre'] },
      terminado: { estado: 'terminado' },
      comparacion: { estado: 'igual', hecha: ayer, cuentas: { cifra: { iguales: 14 } } },
    },
    {
      id: 'C2',
      rubro: '1500',
      papel: 'Antigüedad de saldos',
      pareja: { estado: 'espera', candidatos: [] },
    },
  ];
  // The first argument of both joins is empty, so what gets painted comes from the other computer
  // alone. The comment goes through JSON text because `todas` is given a string. `deOtra` is what
  // sets this message apart from the one loQueLeeElAuxiliar builds, which has no such field.
  return {
    contraEquipo: juntoParaElVisor(null, '2026', [{ de, datos: { papeles } }]),
    mejoras: juntas([], [{ de, lista: todas(JSON.stringify(comentario)) }]),
    pedirEquipo: {
      cosas: ['Un archivo con contraseña'],
      mandado: null,
      deOtra: de,
      texto: 'Hola, equipo:\n\n- La contraseña de “Nómina diciembre.xlsx”.\n\n¡Gracias!',
    },
  };
}

/** El panel de esa persona; sin `espera`, ninguna otra compu ha dejado nada. */
async function pinta(
  { js, panel }: Marco,
  yo: WhoAmI,
  espera: Espera | null = laDeLaura(),
  mas: Partial<VisorRecord> = {},
): Promise<void> {
  // With `espera` null the list falls back to empty and `una` is undefined. The `una!.persona`
  // below does not throw then, because it sits inside a map over zero papers. Only the first
  // computer is taken: papers of a second one would not reach `llevan` or `hechos`.
  const [una] = espera?.compus ?? [];
  const suyos = (una?.papeles ?? []).map(p => ({ ...p, persona: una!.persona }));
  // Splits the other computer's papers in two without overlap: 'listo' and 'revisado' go to
  // `hechos`, whatever else ('espera', 'por_instruir', 'por_corregir') goes to `llevan`. The same
  // function filters both lists, so a paper cannot land in both or in neither.
  const terminado = ({ estado }: PapelDeOtra) => estado === 'listo' || estado === 'revisado';
  const hace2h = Date.now() - 2 * HORA;
  // Both marks are set two hours back and `vistos` is empty, and the parts that come out are the
  // rows loQueEspera reads under “Mientras no estabas”. When there are none, the panel gets null
  // instead of an empty section.
  const partes = mientras(espera, { papeles: hace2h, juntado: hace2h, vistos: {} }, ENCARGADA);
  const tablero = vistaTablero(TABLERO, null, null)!;
  // The sample board is cut down to one measured paper, renamed to one that the other computer
  // carries, so that the board and the lists speak of the same paper. It needs the sample board to
  // have at least one paper.
  const medido = { ...tablero.papeles[0]!, rubro: '500', papel: 'Revisión de bancos' };
  // The stored name is written before the panel is painted, and again on every call, so going from
  // the person in charge to the assistant does not leave the earlier name behind. Someone without
  // a name stores an empty string.
  await js(nombre => localStorage.setItem('varemo-quien', nombre), yo.nombre ?? '');
  // The order of the spreads matters: first the common team sample, then the sections put at null,
  // and `mas` at the end so that each scene can override any of it. The override is shallow:
  // passing `equipo` or `avance` replaces that whole value.
  await panel({
    ...enVariasCompus(yo, PAPELES, {
      espera,
      llevan: suyos.filter(p => !terminado(p)),
      hechos: suyos.filter(terminado),
      reparto: espera ? [{ rubro: '500', papel: CORTE.nombre, persona: TITULAR }] : [],
    }),
    contraEquipo: null,
    mejoras: null,
    pedirEquipo: null,
    mientras:
      partes.length > 0 ? { horas: null, partes, gasto: null, solo: 'equipo' as const } : null,
    tablero: { ...tablero, papeles: [medido] },
    ...mas,
  });
}

/** Los renglones de una lista, con lo que dice y lo que ofrece cada uno. */
const leerLista = ({ js }: Marco, id: string) =>
  js(cual => {
    const seccion = document.querySelector<HTMLElement>(cual)!;
    // Collapses line breaks and runs of spaces, so a text spread over several tags compares as one
    // plain sentence. A missing element reads as an empty string, which makes the check fail with
    // a readable message instead of throwing inside the page.
    const limpio = (e: Element | null | undefined) =>
      (e?.textContent ?? '').replace(/\s+/g, ' ').trim();
    // Leaves out what carries `hidden` or sits inside something that does; closest() looks at the
    // element itself first. It does not look at styles, so an element hidden only by CSS would
    // still be listed.
    const todos = (de: Element, cuales: string) =>
      [...de.querySelectorAll<HTMLElement>(cuales)].filter(e => !e.closest('[hidden]')).map(limpio);
    // Only direct children count, both for rows and for buttons within their three containers, so
    // buttons nested deeper are not mixed with what the row offers. Buttons are joined with
    // commas, as in 'Mejorar,Abrir,Revisar', and a row without any gives ''. `dice` puts the chips
    // first and then the notes.
    return {
      escondida: seccion.hidden,
      cuenta: limpio(seccion.querySelector('.cuenta')),
      filas: [...seccion.querySelectorAll('.filas > .fila-papel')].map(fila => ({
        nombre: limpio(fila.querySelector('.nombre-papel')),
        deOtra: fila.classList.contains('de-otra-compu'),
        dice: [...todos(fila, '.chip'), ...todos(fila, '.nota-papel')].join(' | '),
        botones: todos(
          fila,
          ':scope > :is(.botones-tarjeta, .papel-derecha, .bloque-botones) > button',
        ).join(),
        papeles: todos(fila, '.cuales li'),
      })),
    };
  }, id);
type Lista = Awaited<ReturnType<typeof leerLista>>;
/**
 * Looks for the exact name and gives the first match. If there is no such row it returns
 * undefined, and `ofrecen` then reports a failed check rather than breaking the run.
 */
const deEse = ({ filas }: Lista, nombre: string) => filas.find(f => f.nombre === nombre);
const nombresYBotones = ({ filas }: Lista) =>
  JSON.stringify(filas.map(({ nombre, botones }) => [nombre, botones]));

/** De cada papel, los botones que ofrece, algo que dice y qué se revisa con eso. */
function ofrecen(
  { dice }: Marco,
  leida: Lista,
  papeles: readonly (readonly [nombre: string, botones: string, diciendo: string, que: string])[],
): void {
  for (const [nombre, botones, diciendo, que] of papeles) {
    const fila = deEse(leida, nombre);
    // The buttons are compared whole and in order, the text only as a fragment. So '' as `botones`
    // demands a row with no buttons, while '' as `diciendo` accepts any text. A missing row
    // already fails on the first comparison, before `fila.dice` is read.
    dice(
      fila?.botones === botones && fila.dice.includes(diciendo),
      `${que} (${JSON.stringify(fila)})`,
    );
  }
}

const plegable = (id: string) => `${id} .plegable-boton`;
const alPrincipio = ({ js }: Marco, id: string) =>
  js(cual => document.querySelector(cual)!.scrollIntoView({ block: 'start' }), id);
const abierta = ({ js }: Marco, id: string) =>
  js(cual => document.querySelector(cual)!.ariaExpanded === 'true', plegable(id));
async function abrir(marco: Marco, id: string): Promise<Lista> {
  // The button toggles, so it is clicked only when the section is closed; a blind click would
  // close one left open. That makes `abrir` usable at any moment, whatever the section's state.
  if (!(await abierta(marco, id))) await marco.clicEn(plegable(id));
  await alPrincipio(marco, id);
  // What it returns is a snapshot taken at this moment. After approving or asking for something,
  // the list has to be read again, as paraRevisar does.
  return leerLista(marco, id);
}
/**
 * Unlike `abrir`, this clicks without looking at the state: on a section already closed it would
 * open it. Call it only after an `abrir` of the same section.
 */
const cerrar = ({ clicEn }: Marco, id: string) => clicEn(plegable(id));

/** El renglón de ese papel de la otra compu, por el final de su clave. */
const delPapel = (lista: string, clave: string) => `${lista} [data-llave$="${clave}"]`;
const traer = ({ js }: Marco, selector: string) =>
  js(cual => document.querySelector(cual)!.scrollIntoView({ block: 'center' }), selector);

/** Pica ese botón del renglón y lee lo que pregunta antes. */
async function preguntar(marco: Marco, fila: string, boton: string) {
  // Leaves the question open on the row: whoever calls this must then cancel with `.boton-texto`
  // or confirm with `.boton-acento`. If no question appears, `texto` is '' and `botones`
  // undefined, so comparisons with the expected text fail.
  await traer(marco, fila);
  await marco.clicEn(`${fila} ${boton}`);
  const pregunta = await marco.lee(`${fila} .pregunta-quita`);
  return {
    texto: pregunta?.texto ?? '',
    botones: pregunta?.botones.map(([texto]) => texto).join(),
  };
}
/**
 * Reads the array afresh on each call, so it has to be called after waiting for the page to react;
 * earlier it would give the previous answer. With nothing sent yet it is undefined, hence the `?.`
 * in the checks.
 */
const ultima = () => delEquipo.respuestas.at(-1);

async function loQueEspera(marco: Marco): Promise<void> {
  const { js, dice, lee } = marco;
  await pinta(marco, LA_ENCARGADA);
  const visto = await js(() => {
    const limpio = (e: Element | null) => (e?.textContent ?? '').replace(/\s+/g, ' ').trim();
    const tarjetas = [...document.querySelectorAll<HTMLElement>('.te-espera-fila')].map(una => ({
      clave: una.dataset.clave,
      dice: limpio(una.querySelector('.te-espera-cuanto')),
      detalle: limpio(una.querySelector('.detalle')),
    }));
    const filas = [...document.querySelectorAll('#mientras-filas > .mientras-fila')].map(limpio);
    return { tarjetas, cuando: limpio(document.querySelector('#mientras-cuando')), filas };
  });
  const tarjeta = (cual: string) => visto.tarjetas.find(({ clave }) => clave === cual);
  const [revisar, corregir] = [tarjeta('revisar'), tarjeta('corregir')];
  // The 3 is one paper of this computer, “Integración de clientes”, the only 'listo' in PAPELES,
  // plus two from the other. The one left to correct is counted on its own card, although
  // paraRevisar finds it in the same list, which therefore has four rows.
  dice(
    revisar?.dice === 'Para revisar · 3' && revisar.detalle.includes('2 los lleva otra compu'),
    `«Lo que espera de ti»: «Para revisar» cuenta los dos que terminó la otra compu y el de ésta (${JSON.stringify(visto.tarjetas.map(una => una.dice))})`,
  );
  dice(
    corregir?.dice === 'Por corregir · 1' &&
      corregir.detalle.endsWith('Lo lleva otra compu de tu equipo.'),
    `y «Por corregir», lo que su revisión dejó por corregir en la otra compu (${JSON.stringify(corregir)})`,
  );
  dice(
    (await lee('#mientras'))?.seVe &&
      visto.cuando === 'En las otras compus de tu equipo' &&
      visto.filas.some(una => una.includes(`${TITULAR} aprobó 1 papel`)) &&
      visto.filas.some(una => una.includes(`1 terminó en ${LA_COMPU}: espera revisión`)),
    `«Mientras no estabas» dice lo que pasó en la otra compu, con quién y dónde (${JSON.stringify([visto.cuando, visto.filas])})`,
  );
  await revisada(
    marco,
    'equipo14b-te-espera',
    'Lo que espera de ti y «Mientras no estabas», con lo de otra compu',
  );
}

async function paraRevisar(marco: Marco): Promise<void> {
  const { js, dice, lee, clicEn, hasta } = marco;
  const LISTA = '#lista-revisar';
  let leida = await abrir(marco, LISTA);
  // Rows from the other computer get an asterisk, so a single comparison checks the names, their
  // order and whose they are.
  dice(
    !leida.escondida &&
      leida.filas.map(({ nombre, deOtra }) => `${nombre}${deOtra ? '*' : ''}`).join() ===
        'Integración de clientes,Confirmaciones bancarias*,Arqueo de caja*,Antigüedad de saldos*',
    `primero el de esta compu; después, los tres de la otra (${JSON.stringify(leida.filas.map(({ nombre, deOtra }) => [nombre, deOtra]))})`,
  );
  ofrecen(marco, leida, [
    [
      'Arqueo de caja',
      'Mejorar,Abrir,Revisar',
      `En ${LA_COMPU}`,
      'lo que terminó la otra compu: de quién es, «Mejorar», «Abrir» y «Revisar»',
    ],
    [
      'Confirmaciones bancarias',
      'Ver en “De tu equipo”',
      'Por corregir',
      'lo por corregir de la otra compu, en corto, con a dónde ir',
    ],
    [
      'Antigüedad de saldos',
      'Mejorar,Abrir,Qué cambió,Revisar',
      'Ya corregido: listo para aprobar',
      'lo ya corregido allá, con «Qué cambió»',
    ],
  ]);
  await revisada(marco, 'equipo14b-para-revisar', 'Para revisar, con lo que lleva otra compu');

  // The selector matches the end of `data-llave`, where the paper's id goes, so it does not depend
  // on what precedes it. The same id is checked later in what was opened and in the answer sent.
  const arqueo = delPapel(LISTA, 'KA1B2C3D4E5F');
  await clicEn(`${arqueo} .botones-tarjeta .boton-acento`);
  await hasta(`document.querySelector('#aprobar').checkVisibility()`);
  // An element that is absent or not visible becomes null, while a visible empty one gives ''.
  // That is why `nota !== null` accepts an empty note box, and `quien === null` requires that the
  // name field not be shown.
  const [titulo, donde, ayuda, boton, nota, quien] = await js(() =>
    ['titulo', 'donde', 'ayuda-equipo', 'boton', 'nota', 'quien']
      .map(cual => document.querySelector(`#aprobar-${cual}`))
      .map(uno => (uno?.checkVisibility() ? uno.textContent!.trim() : null)),
  );
  dice(
    titulo === 'Revisar “Arqueo de caja”' &&
      donde?.endsWith(`en ${LA_COMPU}`) &&
      ayuda?.includes(
        `Queda aprobado con tu nombre en ${LA_COMPU}, que tiene el papel: si está apagada, al prenderse`,
      ) &&
      boton === 'Aprobar' &&
      nota !== null &&
      quien === null,
    `«Revisar» abre su hoja: dice dónde queda aprobado y trae su nota de revisión (${JSON.stringify([titulo, donde, ayuda, boton])})`,
  );
  await revisada(marco, 'equipo14b-aprobar', 'La hoja «Revisar» de un papel de otra compu');
  await clicEn('#aprobar-papel .boton-vidrio');
  await clicEn('#aprobar-fuentes .sub-boton');
  await clicEn('#aprobar-fuentes-filas .boton-vidrio');
  // Waits for both the copy and the source to be open before looking at `abiertos`; reading it
  // sooner could find just one of them.
  await hasta(`document.querySelectorAll('#aprobar .llegada-abierta').length === 2`);
  // The copy is recorded without `i` and gives the bare id; the first source has i = 0 and gives
  // 'KA1B2C3D4E5F:0'. The comparison is with undefined because a plain truth test would drop the 0
  // and make the two look the same.
  const abiertos = delEquipo.abiertos.map(({ id, i }) => `${id}${i === undefined ? '' : `:${i}`}`);
  dice(
    abiertos.join() === 'KA1B2C3D4E5F,KA1B2C3D4E5F:0',
    `ahí mismo se abren su copia y su fuente (${abiertos})`,
  );
  await escribir(js, '#aprobar-nota', 'Revisado contra el arqueo firmado.');
  await clicEn('#aprobar-boton');
  // The follow-up block showing up is the signal that the approval went through, so `ultima()` is
  // read only after this wait.
  await hasta(`document.querySelector('#aprobar-sigue').checkVisibility()`);
  const aprobado = ultima();
  dice(
    aprobado?.clase === 'papel' &&
      aprobado.eleccion === 'aprobar' &&
      aprobado.id === 'KA1B2C3D4E5F' &&
      aprobado.texto?.includes('arqueo firmado'),
    `el aprobado sale hacia la compu que tiene el papel, con su nota (${JSON.stringify(aprobado)})`,
  );
  await clicEn('#aprobar-acabar');
  leida = await leerLista(marco, LISTA);
  ofrecen(marco, leida, [
    [
      'Arqueo de caja',
      'Abrir',
      `Lo aprobaste: se aplica al llegar a ${LA_COMPU}`,
      'ya mandado, su renglón lo dice y no se aprueba dos veces',
    ],
  ]);
  await traer(marco, arqueo);
  await revisada(
    marco,
    'equipo14b-aprobado',
    'Para revisar, un papel de otra compu ya aprobado desde aquí',
  );
  // It was 3 in loQueEspera and one has just been approved, so 2 remain. The row stays in the list
  // with its notice; only the count above goes down.
  dice(
    (await lee('[data-clave="revisar"]'))?.texto.includes('Para revisar · 2'),
    'y arriba ya no lo espera',
  );

  // A different paper from the one just approved, whose row now offers nothing but “Abrir”. Here
  // the sheet is used to ask for a change instead of approving.
  await clicEn(`${delPapel(LISTA, 'KA1B2C3D4E60')} .botones-tarjeta .boton-acento`);
  await clicEn('#aprobar-mejorar');
  await escribir(js, '#aprobar .pregunta-quita textarea', 'Separa lo de Campeche.');
  await clicEn('#aprobar .pregunta-quita .boton-acento');
  await hasta(`document.querySelector('#aprobar-aviso').checkVisibility()`);
  const aviso = (await lee('#aprobar-aviso'))?.texto;
  dice(
    aviso?.includes(`Pediste mejorarlo: se pide al llegar a ${LA_COMPU}.`),
    `mientras ese cambio va en camino, su hoja no dice que ya se corrige (${aviso})`,
  );
  // The sheet is closed from its own notice before folding the list, since it was opened from a
  // row of that list.
  await clicEn('#aprobar-aviso .cerrar-hoja');
  await cerrar(marco, LISTA);
}

async function lesFalta(marco: Marco): Promise<void> {
  const { dice, clicEn } = marco;
  const LISTA = '#lista-falta';
  const leida = await abrir(marco, LISTA);
  // Three rows: “Conciliaciones bancarias”, the only one in 'espera' in PAPELES, and the two from
  // the other computer that are checked next. Without the other computer only the first is left,
  // as sinLasOtras verifies.
  dice(
    !leida.escondida && leida.cuenta.startsWith('3'),
    `«Les falta» trae lo que espera en la otra compu (${leida.cuenta}: ${nombresYBotones(leida)})`,
  );
  ofrecen(marco, leida, [
    [
      'Revisión de bancos',
      '¿Ya llegó? Revisarlo,Aclarar',
      'Falta el estado de cuenta de diciembre',
      'con su nota y lo que se le pide',
    ],
    [
      'Confirmaciones de clientes',
      '',
      `Pediste revisar si ya llegó: se pide al llegar a ${LA_COMPU}`,
      'lo ya pedido dice quién y cómo va, sin pedirlo otra vez',
    ],
  ]);
  await revisada(marco, 'equipo14b-les-falta', 'Les falta, con lo que espera en otra compu');

  const bancos = delPapel(LISTA, 'KA1B2C3D4E62');
  const llego = await preguntar(marco, bancos, '.boton-acento');
  // The minutes and the percentage are matched as any number, because they are estimates; what is
  // fixed is the wording and that they come right after the sentence about whose limit it is.
  dice(
    /no del tuyo\. Unos \d+ min · aprox\. [\d.]+ % de su semana\./.test(llego.texto) &&
      !llego.texto.includes('suele gastar'),
    `lo que suele llevar, en su oración, como en las demás preguntas (${llego.texto})`,
  );
  dice(
    llego.texto.includes(`¿Revisarlo en ${LA_COMPU}?`) &&
      llego.texto.includes(`Del límite de ${LA_COMPU}, no del tuyo`) &&
      llego.texto.includes('Se pide en cuanto se prenda') &&
      llego.botones === 'Cancelar,Revisarlo',
    `antes de pedirlo dice qué hará, dónde y de qué límite gasta (${llego.botones})`,
  );
  await revisada(marco, 'equipo14b-ya-llego', 'Les falta, «¿Revisarlo?» en otra compu');
  // Cancels, so nothing is sent from here and the row is free for the next question, “Aclarar”.
  await clicEn(`${bancos} .pregunta-quita .boton-texto`);

  // “Aclarar” is reached as the last button of the row; the check above already fixed the order
  // '¿Ya llegó? Revisarlo,Aclarar'.
  const aclarar = await preguntar(marco, bancos, '.botones-tarjeta > :last-child');
  dice(
    aclarar.texto.includes(`¿Mandarlo en ${LA_COMPU}?`) &&
      aclarar.botones === 'Cancelar,Mandar' &&
      (await marco.lee(`${bancos} .pregunta-quita textarea`))?.seVe,
    `«Aclarar» trae su caja: lo que se escribe le llega a su asistente (${aclarar.botones})`,
  );
  await revisada(marco, 'equipo14b-aclarar', 'Les falta, «Aclarar» lo de otra compu');
  await clicEn(`${bancos} .pregunta-quita .boton-texto`);
  await cerrar(marco, LISTA);
}

async function porInstruir(marco: Marco): Promise<void> {
  const { dice, clicEn, hasta } = marco;
  const LISTA = '#lista-instruir';
  ofrecen(marco, await abrir(marco, LISTA), [
    [ESTIMACION, 'Instruir', '', '«Por instruir» trae el de la otra compu, con «Instruir»'],
  ]);
  const suyo = delPapel(LISTA, 'KA1B2C3D4E64');
  const { texto } = await preguntar(marco, suyo, '.boton-acento');
  dice(
    texto.includes(`¿Instruir en ${LA_COMPU}?`) &&
      texto.includes(`El asistente de ${TITULAR} lo instruye, a fondo`) &&
      texto.includes(`Del límite de ${LA_COMPU}`),
    `«Instruir» dice que lo hace el asistente de esa compu, con su límite (${texto})`,
  );
  await revisada(marco, 'equipo14b-instruir', 'Por instruir, «¿Instruir?» en otra compu');
  await clicEn(`${suyo} .pregunta-quita .boton-acento`);
  // The question disappearing marks that the request was taken. Only then does `ultima()` hold
  // 'instruir' and not the answer from an earlier part.
  await hasta(`!document.querySelector('${LISTA} .pregunta-quita')`);
  dice(
    ultima()?.eleccion === 'instruir',
    `y sale hacia la compu que tiene el papel (${JSON.stringify(ultima())})`,
  );
  await cerrar(marco, LISTA);
}

async function deLasDosCompus(marco: Marco): Promise<void> {
  const { js, dice, lee, clicEn } = marco;
  // Lo que se pidió arriba no se queda; y dice cuánto hace de cada copia.
  await pinta(marco, LA_ENCARGADA);
  const { escondida, filas } = await abrir(marco, '#lista-destraba');
  // Both conditions must hold in the same row: a paper that ends by naming the other computer, and
  // “Verlo” as the first button.
  dice(
    !escondida &&
      filas.some(
        ({ papeles, botones }) =>
          papeles.some(uno => uno.endsWith(`en ${LA_COMPU}`)) && botones.startsWith('Verlo'),
      ),
    `«Lo que más destraba» junta lo de las dos compus y dice de quién es cada papel (${JSON.stringify(filas.map(({ nombre, papeles, botones }) => [nombre, papeles, botones]))})`,
  );
  await clicEn('#destraba-filas .cuales > summary');
  await revisada(marco, 'equipo14b-destraba', 'Lo que más destraba, con lo de otra compu');
  await cerrar(marco, '#lista-destraba');

  await abrir(marco, '#lista-de-equipo');
  const lleva = (await lee('.de-equipo-lleva'))?.botones.map(([texto]) => texto).join();
  // These counts cover the other computer alone: of the 3 to review and the 3 that lack something,
  // one each belongs to this computer, which leaves 2 and 2. “Por instruir” has 1 because PAPELES
  // has none in that state.
  dice(
    lleva === 'Para revisar · 2,Les falta · 2,Por instruir · 1',
    `«De tu equipo» dice lo que además lleva esa compu, con su liga a cada lista (${lleva})`,
  );
  await clicEn('#de-equipo-copias > summary');
  // The summary comes first because querySelectorAll follows document order, and the rest are one
  // per computer. The default '' avoids an exception if nothing is visible, and the length is
  // checked before reading positions 0 and 1.
  const [resumen = '', ...compus] = await js(() =>
    [...document.querySelectorAll('#de-equipo-copias > summary, #de-equipo-copias .copias-compu')]
      .filter(uno => uno.checkVisibility())
      .map(uno => uno.textContent!.replace(/\s+/g, ' ').trim()),
  );
  dice(
    resumen.startsWith('Las copias de las carpetas · aquí, hace 35 min') &&
      compus.length === 2 &&
      compus[0]!.startsWith('Esta compu') &&
      compus[0]!.includes('5 sin revisar') &&
      compus[1]!.startsWith(`La compu de ${TITULAR}`),
    `cuándo copió sus carpetas cada compu, en pantalla (${resumen}; ${JSON.stringify(compus)})`,
  );
  await alPrincipio(marco, '.de-equipo-lleva');
  await revisada(
    marco,
    'equipo14b-copias',
    'De tu equipo, lo que además lleva y las copias de las carpetas',
  );
  await cerrar(marco, '#lista-de-equipo');
}

async function enSuRubro(marco: Marco): Promise<void> {
  const { dice, clicEn, hasta } = marco;
  await clicEn(plegable('#visor-rubros'));
  await clicEn('[data-rubro="500"] > button');
  // The papers of a rubro use the same row structure as the lists, so the same reader serves. It
  // works only after opening the rubros section and then rubro 500, in that order.
  const leida = await leerLista(marco, '#papeles');
  const lleva = 'en su rubro, lo que lleva la otra compu lleva a su lista';
  const sePide = 'el papel que le toca a otra persona se le puede pedir a su compu';
  ofrecen(marco, leida, [
    ['Revisión de bancos', 'Ver en “Les falta”', `En ${LA_COMPU}`, lleva],
    ['Arqueo de caja', 'Abrir,Ver en “Para revisar”', `Lo hizo ${TITULAR}`, lleva],
    ['Confirmaciones bancarias', 'Ver en “Para revisar”', `En ${LA_COMPU}`, lleva],
    ['Fondos fijos de caja', 'Abrir', `Lo aprobó ${TITULAR}`, lleva],
    [CORTE.nombre, 'Hacer,Pedírselo a su compu', `Le toca a ${TITULAR}`, sePide],
  ]);
  await revisada(marco, 'equipo14b-rubro', 'Un rubro, con papeles que lleva otra compu');

  // Counts only the `.papel` elements from the end, so another kind of element after them does not
  // matter. It depends on “Corte de cheques” being the last row of its rubro, which is why it
  // closes PAPELES.
  const corte = '#papeles .papel:nth-last-child(1 of .papel)';
  const pregunta = await preguntar(marco, corte, '.papel-derecha > :nth-child(2)');
  dice(
    pregunta.texto.includes(`¿Hacer en ${LA_COMPU}?`) &&
      pregunta.texto.includes(`El asistente de ${TITULAR} lo hace`) &&
      pregunta.texto.includes(`Del límite de ${LA_COMPU}, no del tuyo`) &&
      pregunta.botones === 'Cancelar,Hacer',
    `y pregunta antes, con dónde se hace y de qué límite gasta (${JSON.stringify(pregunta)})`,
  );
  await revisada(marco, 'equipo14b-hacer-en-su-compu', 'Un rubro, «¿Hacer en su compu?»');
  await clicEn(`${corte} .pregunta-quita .boton-acento`);
  await hasta(`!document.querySelector('#papeles .pregunta-quita')`);
  // The id is the one laDeLaura put in `por_hacer`: the request points to the paper by the other
  // computer's id, not just by its name.
  dice(
    ultima()?.eleccion === 'hacer' && ultima()?.id === 'KA1B2C3D4E70',
    `el pedido sale hacia la compu de esa persona (${JSON.stringify(ultima())})`,
  );
  // First the papers of the rubro are closed and then the section that contains the rubros, the
  // reverse of how they were opened.
  await clicEn('#papeles-cerrar');
  await cerrar(marco, '#visor-rubros');
}

async function comoAuxiliar(marco: Marco): Promise<void> {
  await pinta(marco, EL_AUXILIAR);
  ofrecen(marco, await abrir(marco, '#lista-falta'), [
    [
      'Revisión de bancos',
      '',
      `Lo atiende quien dirige la auditoría, o se atiende en la compu de ${TITULAR}.`,
      'a un auxiliar le salen para ver, y dice quién los atiende',
    ],
  ]);
  await revisada(marco, 'equipo14b-auxiliar', 'Les falta, como auxiliar, con lo de otra compu');
  await cerrar(marco, '#lista-falta');
  await loQueLeeElAuxiliar(marco);
}

/** Lo que manda o armó el encargado le sale a un auxiliar para leer. */
async function loQueLeeElAuxiliar(marco: Marco): Promise<void> {
  const { js, lee, hasta, foto, pon, revisa } = marco;
  // This part reports under its own label, with its own `dice` and with `revisa` and `foto` called
  // separately, instead of the `revisada` used in the other parts.
  const dice = marco.crearDice('arreglos4d');
  const pedirEquipo = {
    cosas: ['La carta de encargo firmada, la de 2026'],
    mandado: null,
    texto:
      'Hola, equipo:\n\nPara la auditoría de Distribuidora Ejemplo hace falta:\n\n- **La carta de encargo firmada, la de 2026**: sin ella no se cierra la planeación.\n\n¡Gracias!',
  };
  await pinta(marco, EL_AUXILIAR, laDeLaura(), { pedirEquipo });
  await abrir(marco, '#lista-pedir-equipo');
  const mensaje = await lee('#lista-pedir-equipo');
  const ofrece = mensaje?.botones.map(([texto]) => texto).join() ?? '';
  // A missing section leaves `ofrece` as '', which would satisfy the negative test by itself; the
  // other two conditions, that the letter is visible and names who sends it, keep that case from
  // passing.
  dice(
    (await lee('#pedir-equipo-carta'))?.seVe &&
      mensaje?.texto.includes('Lo manda el encargado') &&
      !/Copiar|Ya lo mandé/.test(ofrece),
    `a la auxiliar en equipo, el mensaje para el equipo es para leer: sin “Copiar el mensaje” ni “Ya lo mandé” (${ofrece})`,
  );
  await revisa('la auxiliar, lo que se le pide al equipo, para leer');
  await foto('arreglos4d-auxiliar-pedir-equipo');
  await cerrar(marco, '#lista-pedir-equipo');

  const suyas = { fecha: '2026-12-31', persona: ENCARGADA };
  const LISTAS: readonly TeamCountList[] = [
    {
      id: 'toma1',
      tipo: 'inventario',
      titulo: 'Toma física del almacén',
      ...suyas,
      total: 21,
      contados: 7,
    },
    { id: 'arqueo1', tipo: 'arqueo', titulo: 'Arqueo de la caja chica', ...suyas, contado: false },
  ];
  const leerToma = () =>
    js(() => {
      const limpio = (uno: Element | null) => (uno?.textContent ?? '').replace(/\s+/g, ' ').trim();
      return {
        nota: limpio(document.querySelector('#toma-nota')),
        cuenta: limpio(document.querySelector('#cuenta-toma')),
        vacia: limpio(document.querySelector('#toma-filas .toma-vacia')),
        filas: [...document.querySelectorAll('#toma-filas .toma-del-equipo')].map(una => ({
          texto: limpio(una),
          botones: una.querySelectorAll('button').length,
        })),
      };
    });
  // The starting point without any list: counting is on, with no counts here or from the team. The
  // first pass replaces just `delEquipo`, and the second uses it as it is, so the only difference
  // between them is the team's lists.
  const ninguna = { conteos: { estado: { prendida: true, tomas: [] }, ver: {} }, delEquipo: [] };
  // Call it after `pon`: it paints the panel empty and then the assistant's again, so the section
  // is drawn with the counts just set.
  const leerlas = async () => {
    await js('pintarVisor(null)');
    await pinta(marco, EL_AUXILIAR);
  };
  pon(losConteos, { ...ninguna, delEquipo: [...LISTAS] });
  await leerlas();
  await abrir(marco, '#lista-toma');
  // Waits for exactly two rows, one per entry in LISTAS, before reading; the destructuring below
  // takes the first as the list and the second as the cash count.
  await hasta(`document.querySelectorAll('#toma-filas .toma-del-equipo').length === 2`);
  const con = await leerToma();
  const [lista, arqueo] = con.filas;
  // The 14 still to count comes from 21 − 7 in the sample. Zero buttons in every row is what makes
  // them read-only, and an empty `vacia` confirms that the “nothing yet” message is gone.
  dice(
    con.filas.length === 2 &&
      [`La tiene ${ENCARGADA} en su compu`, '7 de 21 contados', '14 por contar'].every(uno =>
        lista!.texto.includes(uno),
      ) &&
      arqueo!.texto.includes('Por contar') &&
      con.filas.every(({ botones }) => botones === 0) &&
      !con.vacia &&
      con.nota.includes('las del equipo llegan aquí para leer') &&
      con.cuenta === '2 del equipo',
    `la lista y el arqueo del encargado llegan por la carpeta del equipo, para leer, con quién los tiene (${JSON.stringify(con)})`,
  );
  const iconos = await js(() =>
    [...document.querySelectorAll('.toma-botones button')].map(boton => {
      const icono = boton.querySelector('svg.icono');
      const texto = document.createRange();
      texto.selectNodeContents(boton);
      // The range starts by covering the whole button, icon included. Moving its start past the
      // icon leaves the rectangle of the text alone; otherwise the icon would be compared with a
      // box that contains it.
      if (icono) texto.setStartAfter(icono);
      const [suyo, deIcono] = [texto, icono].map(uno => uno?.getBoundingClientRect());
      const medio = ({ top, bottom }: DOMRect) => (top + bottom) / 2;
      // They are side by side if their vertical centres differ by at most 3 px and the icon ends
      // no more than 1 px inside the text. With the icon from 10 to 26 and the text from 9 to 29,
      // the centres are 18 and 19, and it passes. Without an icon the height is undefined and the
      // rest is not evaluated.
      return {
        texto: boton.textContent,
        junto:
          Boolean(deIcono?.height) &&
          Math.abs(medio(deIcono!) - medio(suyo!)) <= 3 &&
          deIcono!.right <= suyo!.left + 1,
      };
    }),
  );
  dice(
    iconos.length === 2 && iconos.every(({ junto }) => junto),
    `“Hacer un arqueo” y “Armar una lista para contar”, con su ícono a un lado de su texto (${JSON.stringify(iconos)})`,
  );
  await revisa('la auxiliar, la lista del encargado, para leer');
  await foto('arreglos4d-auxiliar-toma');

  pon(losConteos, ninguna);
  await leerlas();
  await hasta(`document.querySelector('#toma-filas .toma-vacia')`);
  const { nota, vacia } = await leerToma();
  dice(
    nota.includes('las del equipo llegan aquí para leer') &&
      vacia.includes('sale aquí en cuanto su compu la comparta en la carpeta del equipo'),
    `sin ninguna todavía, dice que la del encargado llega en cuanto su compu la comparta (${vacia})`,
  );
  await cerrar(marco, '#lista-toma');
}

async function loDeFondo(marco: Marco): Promise<void> {
  const { js, dice } = marco;
  await pinta(marco, LA_ENCARGADA, laDeLaura(), fondoDeLaura());
  // `deQuien` only has to appear in the section's text, but `suyos` is the exact list of visible
  // buttons. The '' under mejoras therefore demands that none be shown, and “Ya lo mandé” turning
  // up in pedir-equipo would fail the check.
  const secciones = [
    {
      id: '#lista-equipo',
      nombre: 'contra-equipo',
      suyos: 'Platicarlo,Platicarlo',
      deQuien: `Lo comparó ${LA_COMPU}: cada comparación completa, con sus páginas, se ve ahí.`,
      que: '«Contra el equipo» de la otra compu se ve aquí, y dice dónde está la comparación completa',
    },
    {
      id: '#lista-pedir-equipo',
      nombre: 'pedir-equipo',
      deQuien: `Lo armó ${LA_COMPU}`,
      suyos: 'Copiar el mensaje,Platicarlo,Pegar su respuesta',
      que: 'lo que se le pide al equipo, listo para copiar; «Ya lo mandé» se anota en la compu que lo armó',
    },
    {
      id: '#lista-mejoras',
      nombre: 'mejoras',
      deQuien: `· en ${LA_COMPU}`,
      suyos: '',
      que: 'lo que mejoró el equipo, con quién y en qué compu, sin «Deshacer»',
    },
  ];
  for (const { id, nombre, deQuien, suyos, que } of secciones) {
    await abrir(marco, id);
    const { texto, botones } = await js(cual => {
      const limpio = (e: Element) => e.textContent!.replace(/\s+/g, ' ').trim();
      const seccion = document.querySelector(cual)!;
      // Leaves out the button that folds the section, which is there to open it and is not one of
      // its actions.
      const todos = [...seccion.querySelectorAll('button:not(.plegable-boton)')];
      return {
        texto: limpio(seccion),
        botones: todos
          .filter(uno => uno.checkVisibility())
          .map(limpio)
          .join(),
      };
    }, id);
    dice(texto.includes(deQuien) && botones === suyos, `${que} (${texto} · ${botones})`);
    await revisada(marco, `equipo14b-${nombre}`, `${nombre}, de otra compu`);
    await cerrar(marco, id);
  }
}

/** Uno que también se hizo aquí: un solo renglón, con quién más y cuál se queda. */
async function elMismoEnDos(marco: Marco): Promise<void> {
  const desde = new Date(Date.now() - 5 * HORA).toISOString();
  // It has the same rubro and name as a paper the other computer finished, and that match is what
  // should join the two into one row. With another name there would be two separate papers.
  const suyo = papel('500', 'Arqueo de caja', 'listo', { corrida: 'foto-dos', desde });
  const avance = { rubros: [{ clave: '500', nombre: 'Efectivo' }], papeles: [suyo] };
  await pinta(marco, LA_ENCARGADA, laDeLaura(), { avance });
  const { filas } = await abrir(marco, '#lista-revisar');
  const suyas = filas.filter(({ nombre }) => nombre === suyo.nombre);
  marco.dice(
    suyas.length === 1 && suyas[0]!.dice.includes(`También lo hizo ${TITULAR}.`),
    `el que hicieron dos compus sale una vez, con quién más lo hizo (${JSON.stringify(suyas)})`,
  );
  await enLasDos(marco, async sufijo => {
    const donde = 'Para revisar, un papel que hicieron dos compus';
    await alPrincipio(marco, '#lista-revisar');
    const [una, otra] = await marco.js(() =>
      [...document.querySelectorAll('#revisar-filas .version')].map(uno => {
        const { left, top } = uno.getBoundingClientRect();
        return { left, top };
      }),
    );
    // `sufijo` is empty in one of the two layouts, where both versions must share the same top
    // edge. In the other they must share the left edge, with the first above the second.
    marco.dice(
      sufijo ? una!.left === otra!.left && una!.top < otra!.top : una!.top === otra!.top,
      `los dos se comparan ${sufijo ? 'uno bajo el otro' : 'lado a lado'} (${JSON.stringify([una, otra])})`,
    );
    await revisada(marco, `equipo14b-dos${sufijo}`, donde);
  });
  // The adjacent-sibling selector reaches the second version, not the first. The question is only
  // photographed and then cancelled, so no choice is left behind for the next paint.
  await marco.clicEn('#revisar-filas .version + .version [data-pregunta]');
  await revisada(marco, 'equipo14b-dos-pregunta', 'Antes de quedarse con uno de los dos');
  await marco.clicEn('#revisar-filas .pregunta-quita .boton-texto');
  await cerrar(marco, '#lista-revisar');

  const escogido = { rubro: '500', nombre: suyo.nombre, compu: 'esta', de: ENCARGADA };
  // The key is the rubro, a slash and the name in lower case: '500/arqueo de caja'. It is written
  // by hand, so renaming the paper above means changing it here too.
  const conUno = { ...avance, se_queda: { '500/arqueo de caja': escogido } };
  // `compu: 'esta'` is set in `espera` to match the one in `escogido`; that match is what makes
  // the chosen version the one on this computer, which can then be reviewed.
  await pinta(marco, LA_ENCARGADA, { ...laDeLaura(), compu: 'esta' }, { avance: conUno });
  const [ya] = (await abrir(marco, '#lista-revisar')).filas;
  marco.dice(
    Boolean(ya?.dice.includes('El equipo se quedó con éste.') && ya.botones.includes('Revisar')),
    `ya escogido, se revisa (${JSON.stringify(ya)})`,
  );
  await revisada(marco, 'equipo14b-dos-escogido', 'Para revisar, el que escogió el equipo');
  await cerrar(marco, '#lista-revisar');

  // Allá lo aprobaron antes de que su copia llegara: ya no se escoge, y se lee antes de aprobar el de aquí.
  const espera = laDeLaura();
  // Changes the state before painting, because pinta derives its lists from it. The paper stays in
  // `hechos`, now as already approved.
  espera.compus[0]!.papeles!.find(({ nombre }) => nombre === suyo.nombre)!.estado = 'revisado';
  await pinta(marco, LA_ENCARGADA, espera, { avance });
  await abrir(marco, '#lista-revisar');
  await marco.clicEn('#revisar-filas > :first-child [data-hace="revisar"]');
  await enLasDos(marco, async sufijo => {
    const tambien = await marco.lee('#aprobar-tambien');
    marco.dice(
      tambien?.texto.includes(`También lo hizo ${TITULAR} y ya se aprobó.`),
      `antes que nada, la hoja dice que hay otro aprobado (${tambien?.texto})`,
    );
    await revisada(
      marco,
      `equipo14b-dos-aprobado${sufijo}`,
      'Revisar uno que otra compu ya aprobó',
    );
  });
  // The sheet covers the list it came from, so it goes first; folding the list is the last step,
  // and it leaves the page ready for the next part.
  await marco.clicEn('#aprobar .hoja-cabeza [aria-label="Cerrar"]');
  await cerrar(marco, '#lista-revisar');
}

async function sinLasOtras(marco: Marco): Promise<void> {
  const { js, dice } = marco;
  await pinta(marco, LA_ENCARGADA, null);
  const { filas } = await abrir(marco, '#lista-falta');
  dice(
    filas.map(({ nombre }) => nombre).join() === 'Conciliaciones bancarias' &&
      (await leerLista(marco, '#lista-instruir')).escondida,
    `sin nada de otra compu, las listas quedan como antes (${JSON.stringify(filas.map(({ nombre }) => nombre))})`,
  );
  await cerrar(marco, '#lista-falta');

  const terminados = () => js(() => Number(document.querySelector('#avance-listos')!.textContent));
  const antes = await terminados();
  const aprobado = { rubro: '500', papel: 'Fondos fijos de caja', estado: 'revisado' };
  const hechos = [{ ...aprobado, persona: TITULAR }];
  // Builds a full sample just to take its `equipo`, where the approved paper is. The second paint
  // then differs from the first in that value alone, so the rise in the count can come from
  // nothing else. “Fondos fijos de caja” is 'pendiente' in PAPELES, and that is why the expected
  // change is +1.
  const { equipo = null } = enVariasCompus(LA_ENCARGADA, [], { espera: null, hechos });
  await pinta(marco, LA_ENCARGADA, null, { equipo });
  const ahora = await terminados();
  dice(
    ahora === antes + 1,
    `el que otra compu aprobó cuenta aquí como terminado, una sola vez (${antes} → ${ahora})`,
  );

  await pinta(marco, LA_ENCARGADA, conCuarenta());
  await enLasDos(marco, async sufijo => {
    // Only the layout with a suffix is looked at; in the other the callback returns without
    // opening the list or taking a photo.
    if (!sufijo) return;
    await abrir(marco, '#lista-revisar');
    await revisada(
      marco,
      `equipo14b-cuarenta${sufijo}`,
      'Para revisar, con cuarenta papeles de nombre largo',
    );
  });
}

export const papelesDeOtras = recorrido(
  { nombre: 'papeles-de-otras', etiqueta: 'equipo14b' },
  async marco => {
    const { parte, pon } = marco;
    // Starts both records from empty. paraRevisar compares all of `abiertos` with exactly two
    // entries, so anything left from before would make it fail.
    pon(delEquipo, { respuestas: [], abiertos: [] });
    // The order counts: this part paints the panel, and «Para revisar», «Les falta» and «Por
    // instruir» go on with that same page without painting it again. “Lo de las dos compus” paints
    // afresh and “su rubro” continues on it. From the assistant's part onwards, each one paints
    // its own.
    await parte('lo que espera', () => loQueEspera(marco));
    await parte('«Para revisar»', () => paraRevisar(marco));
    await parte('«Les falta»', () => lesFalta(marco));
    await parte('«Por instruir»', () => porInstruir(marco));
    await parte('lo de las dos compus', () => deLasDosCompus(marco));
    await parte('su rubro', () => enSuRubro(marco));
    await parte('como auxiliar', () => comoAuxiliar(marco));
    await parte('lo de fondo', () => loDeFondo(marco));
    await parte('el mismo en dos', () => elMismoEnDos(marco));
    await parte('sin las otras', () => sinLasOtras(marco));
  },
);
