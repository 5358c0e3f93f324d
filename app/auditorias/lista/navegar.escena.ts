// Cómo se mueve una persona entre auditorías: el año y las archivadas en la barra lateral, las del despacho según
// quién las ve, y la que no dice quién la firma.

import { conAuditorias, DEL_DESPACHO, senaDe } from '../../../photo/ejemplos.ts';
import { type Marco, recorrido } from '../../../photo/marco.ts';
import { SOLO_LAS_TUYAS } from '../../distancia/copias/comun/tabla.ts';
import { foto as deCopias } from '../../distancia/copias/principal/ejemplo.ts';
import { foto as deAuditorias } from './principal/ejemplo.ts';

const [ABIERTA, OTRA] = DEL_DESPACHO;
/**
 * Builds a list entry from OTRA with its own company, year and path. A closing date goes in
 * cerrados under the year: con('Distribuidora Imaginaria', '2025', '2026-04-10') gives { '2025':
 * '2026-04-10' }, while null leaves it empty and the audit counts as live.
 */
const con = (empresa: string, ejercicio: string, cerrado: string | null = null) => ({
  ...OTRA!,
  trabajando: false,
  empresa,
  ejercicio,
  ejercicios: [ejercicio],
  cerrados: (cerrado === null ? {} : { [ejercicio]: cerrado }) as Record<string, string>,
  trabajo: `/ejemplo/${empresa}`,
});
/**
 * Two live audits and two closed ones. The counts and names expected in elLateral come from here,
 * so adding or closing an entry means changing those checks too.
 */
const LISTA = [
  ABIERTA!,
  con('Servicios Inventados', '2026'),
  con('Distribuidora Imaginaria', '2025', '2026-04-10'),
  con('Logística de Ejemplo', '2024', '2025-03-28'),
];
const TITULO = `${ABIERTA!.empresa}, ${ABIERTA!.ejercicio}`;
/**
 * Compares by serialized text, so the order of keys and of array items matters. That is enough for
 * the strings, arrays and small objects compared here.
 */
const igual = (a: unknown, b: unknown) => JSON.stringify(a) === JSON.stringify(b);

async function elLateral({ js, dice, clicEn, revisa, foto }: Marco): Promise<void> {
  await conAuditorias(js, LISTA);
  // Runs inside the page and returns plain data, so the same reading can be repeated after each
  // click and compared outside.
  const leer = () =>
    js(() => {
      const seVe = (cual: string) => document.querySelector(cual)!.checkVisibility();
      // Hidden elements are dropped, so a row inside a collapsed group does not count as shown.
      // Runs of whitespace become one space, which keeps markup indentation out of the
      // comparisons.
      const textos = (cual: string) =>
        [...document.querySelectorAll(cual)]
          .filter(uno => uno.checkVisibility())
          .map(uno => uno.textContent!.replace(/\s+/g, ' ').trim());
      const anios = [...document.querySelectorAll('#selector-anio button')];
      // renglones counts the distinct rounded top positions of the year buttons: all at the same
      // height gives 1, and a button that wraps to a second line gives 2. cuenta is null when the
      // archived block is not visible.
      return {
        anios: anios.map(uno => [uno.textContent, uno.ariaChecked]),
        renglones: new Set(anios.map(uno => Math.round(uno.getBoundingClientRect().top))).size,
        vivas: textos('#auditorias .nombre-auditoria'),
        cuenta: seVe('#archivadas-lateral') ? textos('#archivadas-cuenta')[0] : null,
        archivadas: textos('#auditorias-archivadas .auditoria'),
      };
    });
  const alAbrir = await leer();
  dice(alAbrir.renglones === 1, `el selector del año cabe en un renglón (${alAbrir.renglones})`);
  dice(
    igual(alAbrir.anios, [
      ['2026', 'true'],
      ['2025', 'false'],
      ['Todos', 'false'],
    ]),
    `el lateral, con el año: de entrada el año en curso, y “Todos” (${JSON.stringify(alAbrir.anios)})`,
  );
  dice(
    alAbrir.vivas.includes('Servicios Inventados') &&
      !alAbrir.vivas.includes('Distribuidora Imaginaria') &&
      alAbrir.cuenta === null,
    `del año en curso, sólo lo vivo ${JSON.stringify(alAbrir)}`,
  );
  await revisa('el lateral con el año');
  await foto('nav-lateral-anio');

  await clicEn('#selector-anio button:last-child');
  await clicEn('#archivadas-boton');
  const todas = await leer();
  dice(
    todas.anios[2]?.[1] === 'true' &&
      todas.cuenta === '2 con su legajo cerrado' &&
      todas.archivadas.length === 2 &&
      todas.archivadas[0]!.includes('Distribuidora Imaginaria') &&
      /legajo cerrado/i.test(todas.archivadas[0]!),
    `con “Todos”, las archivadas aparte, cerradas hasta abrirlas ${JSON.stringify(todas)}`,
  );
  await js(() =>
    document.querySelector('#archivadas-lateral')!.scrollIntoView({ block: 'center' }),
  );
  await revisa('el lateral con las archivadas abiertas');
  await foto('nav-lateral-archivadas');
  // The same button closes the group again, so the next part does not inherit it open.
  await clicEn('#archivadas-boton');
}

async function lasDelDespacho({ js, dice, clicEn, hasta, pon, revisa, foto }: Marco) {
  // Reopens the office list as one kind of viewer and returns what it shows. The role is set
  // before leaving and opening again, so the list is built with it. leer is a const declared
  // further down, so abre can be called only after that declaration has run.
  const abre = async (como: 'mias' | 'titular') => {
    pon(deCopias, { como });
    await js(() => window.salirDelDespacho());
    await js('abrirDespacho({ forzar: true }).then(() => null)');
    // Waits for a first row and for the table to stop being busy. ariaBusy is a string or null, so
    // even 'false' would keep this waiting: the attribute has to be gone.
    await hasta(`document.querySelector('#despacho-tabla .fila-despacho') &&
      !document.querySelector('#despacho-tabla').ariaBusy`);
    await js(() => document.querySelector('#visor')!.scrollTo(0, 0));
    return leer();
  };
  const leer = () =>
    js(() => {
      const texto = (cual: string) =>
        document.querySelector(cual)?.textContent?.replace(/\s+/g, ' ').trim() ?? null;
      const nota = document.querySelector('#despacho-nota')!;
      // Gives a [text, class] pair for each chip. The class travels along because the colour of a
      // chip is checked through it later.
      const deFila = (fila: Element, cual: string) =>
        [...fila.querySelectorAll(`${cual} .chip`)].map(uno => [
          uno.textContent!.trim(),
          uno.className,
        ]);
      // The group may not exist, and then archivadas comes out as null. The last check of this
      // part relies on that to tell “no group” from a group with a count.
      const grupo = document.querySelector('#despacho-archivadas');
      return {
        nombres: ['#visor-titulo', '#del-despacho .nombre-auditoria', '#solo-ver-volver'].map(
          texto,
        ),
        nota: nota.checkVisibility() ? nota.textContent : null,
        estados: [...document.querySelectorAll('#despacho-filas .fila-despacho')].map(fila =>
          deFila(fila, '.despacho-estado'),
        ),
        chips: [...document.querySelectorAll('#despacho-filas .fila-despacho')].map(fila =>
          deFila(fila, '.despacho-chips'),
        ),
        archivadas: grupo?.querySelector('.cuenta')?.textContent ?? null,
      };
    });

  const suyas = await abre('mias');
  dice(
    suyas.nombres.every(uno => uno === 'Tus auditorías'),
    `quien no es el titular ve “Tus auditorías”, también en el lateral y al regresar de una copia (${JSON.stringify(suyas.nombres)})`,
  );
  // estados holds one list of pairs per row; flat() removes the row level and leaves the pairs,
  // from which the text is taken.
  const porques = suyas.estados.flat().map(([texto]) => texto);
  dice(
    porques.includes('La firmas') && porques.includes('Nadie la firma todavía'),
    `cada fila dice por qué la ve, en una pastilla gris (${JSON.stringify(porques)})`,
  );
  dice(suyas.nota === SOLO_LAS_TUYAS, `y la nota de arriba, corta (${suyas.nota})`);
  await revisa('Tus auditorías, con por qué ve cada una');
  await foto('nav-tus-auditorias');

  const todas = await abre('titular');
  const chips = todas.estados.flat();
  // Looks at the title and the sidebar name; the third one, the link for returning from a copy, is
  // left out here.
  dice(
    todas.nombres.slice(0, 2).every(uno => uno === 'Todas las auditorías'),
    `el titular sigue viendo “Todas las auditorías” (${todas.nombres[0]})`,
  );
  dice(
    chips.some(([texto]) => texto === 'Falta quién la firma') &&
      !chips.some(([texto]) => texto === 'La firmas' || texto === 'De tu equipo'),
    `al titular, la que no dice quién la firma, en amarillo; sin pastillas de por qué (${chips.map(([texto]) => texto).join(' | ')})`,
  );
  // Searches the chips column, not the state column used above. Without a match calidad is
  // undefined and the next check fails instead of throwing.
  const calidad = todas.chips
    .flat()
    .find(([texto]) => texto!.includes('revisión de calidad por terminar'));
  // The class is split on spaces so that 'azul' has to be a whole class name, not a piece of a
  // longer one.
  dice(
    calidad?.[1]?.split(' ').includes('azul'),
    `la revisión de calidad por terminar, sin abrir la auditoría; a la socia que la revisa, en azul: le toca (${calidad})`,
  );
  // estados counts the rows in #despacho-filas, while archived ones live in their own container,
  // so the two figures do not overlap.
  dice(
    todas.archivadas === '1 con su legajo cerrado' && todas.estados.length > 0,
    `la del año pasado, con su legajo cerrado, aparte: “Archivadas” (${todas.archivadas}, ${todas.estados.length})`,
  );
  await revisa('Todas las auditorías, del titular');
  await foto('nav-todas-auditorias');

  await clicEn('#despacho-archivadas .limites-boton');
  const abiertas = await js(
    () =>
      [...document.querySelectorAll('#despacho-archivadas-filas .fila-despacho')].filter(uno =>
        uno.checkVisibility(),
      ).length,
  );
  dice(abiertas === 1, `las archivadas se abren ahí mismo, para ver su copia (${abiertas})`);
  await js(() =>
    document.querySelector('#despacho-archivadas')!.scrollIntoView({ block: 'center' }),
  );
  await revisa('Todas las auditorías, con las archivadas abiertas');
  await foto('nav-todas-archivadas');
  await clicEn('#despacho-archivadas .limites-boton');
  await clicEn('#selector-anio button:first-child');
  // Read without going through abre, since reopening the list is not part of what is checked:
  // choosing the year must be enough.
  const deEste = await leer();
  dice(
    deEste.archivadas === null && deEste.estados.length > 0,
    `con el año en curso, la del año pasado no sale (${deEste.archivadas}, ${deEste.estados.length})`,
  );
  // Leaves the office view, so that the part that follows does not start inside it.
  await js(() => window.salirDelDespacho());
}

async function quienFirma(marco: Marco): Promise<void> {
  const { js, dice, clicEn, hasta, lee, panel, pon, revisa, foto } = marco;
  const trabajo = senaDe(ABIERTA!);
  // One unsigned audit on this computer and one on another add up to the “2” expected in the row.
  // firmas starts empty so that the end can check exactly what was written. This is set before the
  // panel is loaded and the waiting list is refreshed.
  pon(deAuditorias, {
    sinFirma: [{ trabajo, titulo: TITULO, ejercicio: '2026' }],
    sinFirmaAlla: [
      {
        clave: 'e:2026',
        titulo: 'Servicios Inventados, 2026',
        lleva: 'la compu de Ana Ruiz',
        enLinea: true,
        entiende: true,
        copia: { empresa: 'e', ejercicio: '2026', compu: 'c' },
      },
    ],
    firmas: [],
  });
  await panel();
  await js('revisarEsperaCuenta()');
  // The attribute value uses double quotes because the selector is also placed inside
  // single-quoted strings in the expressions passed to hasta.
  const FILA = '#te-espera-filas [data-clave="socioFirma"]';
  await hasta(`document.querySelector('${FILA}')`);
  await js(cual => document.querySelector(cual)!.scrollIntoView({ block: 'center' }), FILA);
  const fila = await js(cual => {
    const suya = document.querySelector(cual)!;
    const limpio = (e: Element | null) => e?.textContent?.replace(/\s+/g, ' ').trim() ?? '';
    return {
      cuanto: limpio(suya.querySelector('.te-espera-cuanto')),
      detalle: limpio(suya.querySelector('.detalle')),
      botones: [...suya.querySelectorAll('button')]
        .filter(uno => uno.matches('.boton-vidrio'))
        .map(limpio),
      icono: suya.querySelector('svg') !== null,
    };
  }, FILA);
  dice(
    fila.cuanto.includes('Quién las firma, por poner · 2') &&
      fila.icono &&
      fila.detalle.includes(
        'no dice qué socio la firma: mientras, espera lo que sólo autoriza quien la firma. ¿Quién la firma?',
      ) &&
      fila.detalle.includes('Falta también otra: “Servicios Inventados, 2026”'),
    `«Te espera»: quién firma, por poner, con su ícono ${JSON.stringify(fila)}`,
  );
  // The partners are asked of the app itself, so the expected buttons follow its list and its
  // order; the one with id 'titular' is expected as “Tú”.
  const { lista: socios } = await js<{ lista: { id: string; nombre: string }[] }>(
    'varemo.calidadSocios()',
  );
  const nombres = socios.map(({ id, nombre }) => (id === 'titular' ? 'Tú' : nombre));
  dice(
    nombres.length > 1 && igual(fila.botones, nombres),
    `un botón por socio, en azul bajito (${JSON.stringify(fila.botones)})`,
  );
  await revisa('«Te espera», quién firma');
  await foto('nav-quien-firma');

  // Picks the first partner who is not the holder. The index serves both socios and nombres, which
  // keep the same order.
  const elegido = socios.findIndex(({ id }) => id !== 'titular');
  await clicEn(`${FILA} .boton-vidrio[value="${socios[elegido]!.id}"]`);
  const PREGUNTA = `${FILA} .pregunta-quita`;
  const pregunta = await lee(PREGUNTA);
  dice(
    pregunta?.texto.includes(`¿${nombres[elegido]} firma “${TITULO}”?`) &&
      !/\bél\b/.test(pregunta.texto) &&
      igual(pregunta.botones, [
        ['Cancelar', ''],
        ['Ponerlo', 'principal'],
      ]),
    `elegirlo pregunta antes, ahí mismo (${pregunta?.texto})`,
  );
  await revisa('«Te espera», quién firma, con su pregunta');
  await foto('nav-quien-firma-pregunta');

  // The cloud is cut before confirming, so this click takes the failing path. The wait is for the
  // error to have text, since an empty error element is not an answer yet.
  pon(deAuditorias, { sinNube: true });
  await clicEn(`${PREGUNTA} .boton-acento`);
  await hasta(`document.querySelector('${PREGUNTA} .es-error')?.textContent`);
  const falla = await js(cual => {
    const suya = document.querySelector(cual)!;
    const ponerlo = suya.querySelector<HTMLButtonElement>('.boton-acento');
    return {
      dice: suya.querySelector('.es-error')!.textContent,
      otraVez: ponerlo?.textContent === 'Ponerlo' && !ponerlo.disabled,
    };
  }, PREGUNTA);
  // firmas must still be empty: a failed attempt records nothing, and the enabled “Ponerlo” button
  // is what allows the retry below.
  dice(
    falla.dice ===
      'No se pudo poner quién la firma: la nube no contesta. Revisa tu internet y vuelve a intentarlo.' &&
      falla.otraVez &&
      deAuditorias.firmas.length === 0,
    `con la nube sin contestar, “Ponerlo” no se cierra callado: la pregunta se queda, dice por qué y se puede volver a picar ${JSON.stringify(falla)}`,
  );
  await revisa('«Te espera», quién firma, con la nube sin contestar');
  await foto('fixapp14-quien-firma-sin-nube');

  // The cloud comes back and the same open question is confirmed again, without choosing the
  // partner a second time. Its disappearance marks the end of the saving.
  pon(deAuditorias, { sinNube: false });
  await clicEn(`${PREGUNTA} .boton-acento`);
  await hasta(`!document.querySelector('${PREGUNTA}')`);
  // Exactly one signature is expected, so the failed attempt must not have left another. It is
  // compared with the audit's own trabajo, not with the value from senaDe used to list it.
  dice(
    igual(deAuditorias.firmas, [{ persona: socios[elegido]!.id, trabajo: ABIERTA!.trabajo }]),
    `“Ponerlo” lo pone en su alta (${JSON.stringify(deAuditorias.firmas)})`,
  );
}

/**
 * The parts share one marco and run in this order, each awaited before the next, so what one
 * leaves open or set is what the next one finds.
 */
export const navegar = recorrido({ nombre: 'navegar', etiqueta: 'nav' }, async marco => {
  await marco.panel();
  await marco.parte('la barra lateral', () => elLateral(marco));
  await marco.parte('las del despacho', () => lasDelDespacho(marco));
  await marco.parte('quién firma', () => quienFirma(marco));
});
