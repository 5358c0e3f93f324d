// Lo que el panel cuenta solo: lo que pasó mientras la persona no estaba y lo que detiene su preparación.

import { PANEL } from '../../../photo/ejemplo_panel.ts';
import { pantalla } from '../../../photo/escena.ts';
import { enLasDos, type Marco, recorrido } from '../../../photo/marco.ts';
import type { VisorRecord } from '../../cimientos/panel/comun/registro.ts';
import { RANGO_EJEMPLO } from '../../compu/claude/comun/version/ejemplo.ts';
import { revisar } from '../../compu/claude/comun/version/rango.ts';
import { tarjeta } from '../../compu/claude/comun/version/tarjeta.ts';
import { EN_LA_MAC } from '../../compu/claude/principal/ejemplo.ts';
import { mientras as mientrasDelEquipo } from '../../equipo/entre_compus/comun/mientras.ts';
import { paraElVisor } from '../../equipo/entre_compus/comun/visor.ts';
import { avisoDe } from '../../fila/capacidad/comun/vista.ts';
import { CAPACIDAD, COMERCIAL } from '../../fila/capacidad/principal/ejemplo.ts';
import { foto as deLaFila } from '../../fila/turnos/principal/ejemplo.ts';
import { aviso as avisoDeLigas } from '../../fuentes/ligas/comun/aviso.ts';
import { formaNueva } from '../../fuentes/ligas/comun/legajo.ts';
import { queCambio } from '../../soporte/actualizar/comun/cambios.ts';
import { ejemploLoNuevo } from '../../soporte/actualizar/comun/lonuevo.ts';
import { mientrasNoEstabas } from './comun/partes.ts';

const papeles = PANEL.avance!.papeles;
/**
 * Date.UTC counts months from zero, so the 9 is October. This moment is the start of the absence,
 * and the other times in the scene are reckoned from it.
 */
const ANOCHE = Date.UTC(2026, 9, 3, 18);
/**
 * The section comes from the real mientrasNoEstabas, so its wording follows the product's rules.
 * horas is handed in, not worked out from desde and hasta. Both hasta of the week are null, which
 * skips the same-week check, and going from 34 to 46 reads as 12 points spent.
 */
const mientras = mientrasNoEstabas({
  ausencia: { desde: ANOCHE, hasta: Date.now(), semana: { pct: 34, hasta: null } },
  horas: 14,
  corridas: papeles.flatMap(({ rubro, nombre, estado, corrida }, i) => {
    // One hour into the absence: a run that ends at or before desde, or after hasta, would be left
    // out of the count.
    const fin = new Date(ANOCHE + 3_600_000).toISOString();
    // The fallback id must equal the one given to papeles below. A finished run counts only when
    // its paper points to that same id, so a mismatch would silently drop it.
    const suya = { id: corrida ?? `c${i}`, rubro, papel: nombre, fin };
    // Pending papers at odd positions become failures; those at even positions give no run at all,
    // because they match none of the cases below.
    if (estado === 'pendiente' && i % 2) return [{ ...suya, estado: 'error' }];
    // It takes both siguio_en and corte to be told as a cut that went back to the queue. Only the
    // presence of siguio_en matters there, so any non-empty text will do.
    if (estado === 'en_fila') return [{ ...suya, estado: 'detenida', siguio_en: 'x', corte: true }];
    // These three states lead to three different sentences: passed its review, passed with
    // something to correct, and waiting for its review. A paper in any other state adds no run.
    return ['listo', 'por_corregir', 'por_calificar'].includes(estado)
      ? [{ ...suya, estado: 'terminada' }]
      : [];
  }),
  papeles: papeles.map((papel, i) => ({ ...papel, corrida: papel.corrida ?? `c${i}` })),
  semana: { pct: 46, hasta: null },
});

const HORA = 3_600_000;
const cuando = new Date(ANOCHE + HORA).toISOString();
const laura = { compu: 'a', persona: 'Laura Méndez Garduño' };
/**
 * Without aprobo the spread adds nothing, so the key is absent instead of present and undefined.
 */
const hecho = (nombre: string, estado: string, aprobo?: string) => ({
  id: nombre,
  rubro: '500',
  nombre,
  estado,
  desde: cuando,
  ...(aprobo && { aprobo }),
});
/**
 * The three papers cover one approved by the person at that computer, one approved by somebody
 * else and one finished without approval. The changes cover a text with only 2 of its 9 lines
 * shown, a clash between two versions and a duplicated file. Everything is stamped an hour after
 * the papeles and juntado marks.
 */
const delEquipo = mientrasDelEquipo(
  {
    activo: true,
    compus: [
      {
        ...laura,
        papeles: [
          hecho('Arqueo de caja chica y fondos fijos', 'revisado', laura.persona),
          hecho('Conciliación bancaria de moneda extranjera', 'revisado', 'Julián Ortega'),
          hecho('Confirmaciones de clientes y procedimientos alternos', 'listo'),
        ],
      },
    ],
    cambiado: [
      {
        cuando,
        de: laura,
        que: 'preparado',
        nombre: 'la ficha de la empresa',
        renglones: [
          'Conciliación bancaria, Cuenta en dólares: el estado de cuenta llega hasta el día 12 de cada mes.',
          'Las pólizas de nómina se guardan por quincena, en la carpeta “Nómina 2026 definitiva”.',
        ],
        renglones_total: 9,
        completo: '_control/reemplazados/EMPRESA.md',
      },
      {
        cuando,
        de: laura,
        que: 'visitas',
        nombre: 'las visitas',
        versiones: [
          {
            donde: 'El periodo de cada visita',
            aqui: 'preliminar: enero a septiembre de 2026; final: octubre a diciembre de 2026',
            quedo: 'final: enero a diciembre de 2026, desde el 11 de enero de 2027',
          },
        ],
      },
      {
        cuando,
        de: laura,
        que: 'conflicto',
        copia: 'Programa de trabajo-MacBook de Laura.xlsx',
        carpeta: 'Varemo (para el equipo)/2026/0a1b2c3d4e5f',
        buena: 'Programa de trabajo.xlsx',
      },
    ],
  },
  { papeles: ANOCHE, juntado: ANOCHE, vistos: {} },
  'Rosa Peña',
);

const SOLA = 'su carpeta del equipo no está en OneDrive';
/**
 * Only preparacion is replaced inside avance; the rest of the example stays. With satisfies, the
 * keys are checked against the panel's record while the object keeps its own narrower type, so it
 * can be spread again later.
 */
const CON_AVISOS = {
  avance: {
    ...PANEL.avance!,
    preparacion: { estado: 'en_curso', nota: 'Falta la materialidad', pausa: { por: 'limite' } },
  },
  fuera: [{ rol: 'cliente', ruta: '/Users/ana/Descargas/Cliente' }],
  programa: { estado: 'abierto', por_anotar: 3 },
  ligas: avisoDeLigas('sin_aplicacion', null),
  capacidad: avisoDe(CAPACIDAD.falta, { trabajo: COMERCIAL, ejercicio: null }),
  equipo: paraElVisor({ estado: { activo: false, razon: 'fuera', texto: SOLA } }, () => ''),
} satisfies Partial<VisorRecord>;

/** Plegado, cada uno es un renglón con su símbolo; abierto, su texto va a todo lo ancho y sus botones debajo. */
async function plegados(marco: Marco): Promise<void> {
  const { js, dice, clicEn, panel, revisa, foto } = marco;
  // Hidden notices are filtered out first, so heights and symbols are measured only on those the
  // person would see.
  const vistos = await js(() =>
    [...document.querySelectorAll<HTMLElement>('#visor > .aviso-plegable')]
      .filter(uno => uno.checkVisibility())
      .map(uno => {
        const [cabeza, rotulo, icono] = ['.aviso-cabeza', '.aviso-rotulo', 'svg.icono'].map(cual =>
          uno.querySelector(cual),
        );
        const [r, i] = [rotulo!, icono!].map(suyo => suyo.getBoundingClientRect());
        // The symbol may overlap the label by one pixel at most, and their vertical centres may
        // differ by three. An icon at top 10 and height 20 has its centre at 20; a label at top 12
        // and height 18 has it at 21, so they count as one line.
        const junto =
          i!.right <= r!.left + 1 && Math.abs(i!.top + i!.height / 2 - r!.top - r!.height / 2) <= 3;
        return {
          titulo: rotulo!.textContent!,
          alto: Math.round(uno.offsetHeight),
          bien: junto && cabeza!.ariaExpanded === 'false' && !!uno.querySelector('.flecha'),
        };
      }),
  );
  // The minimum of eight matters because every() is true for an empty list: a panel without
  // notices would otherwise pass.
  dice(
    vistos.length >= 8 && vistos.every(({ alto, bien, titulo }) => bien && titulo && alto <= 66),
    `${vistos.length} avisos, cada uno plegado a un renglón con su símbolo (${JSON.stringify(vistos)})`,
  );

  // A missing chip gives undefined and fails the check below, while #aviso-correo has to exist in
  // the page even when it is hidden.
  const correo = await js(() => ({
    dice: document.querySelector('[data-clave="correo"] .chip.rojo')?.textContent,
    repetido: document.querySelector('#aviso-correo')!.checkVisibility(),
  }));
  dice(
    correo.dice?.startsWith('El correo de esta semana · ') && !correo.repetido,
    `el correo de la semana va sólo en «Lo que espera de ti» (${JSON.stringify(correo)})`,
  );

  const FECHAS = '#aviso-fechas';
  // Kept as text because the same question is asked twice, once after the repaint and once after
  // closing.
  const cuerpo = `document.querySelector('#cuerpo-aviso-fechas').checkVisibility()`;
  await clicEn(`${FECHAS} > .aviso-cabeza`);
  const abierto = await js(cual => {
    const suyo = document.querySelector(`${cual} > .aviso-cuerpo`)!;
    const [caja, texto, boton] = [
      suyo,
      suyo.querySelector('p')!,
      suyo.querySelector('button')!,
    ].map(uno => uno.getBoundingClientRect());
    // Width is a share of the body: a 420 pixel paragraph in a 500 pixel body gives 0.84 and
    // passes the 0.8 limit. The button may start one pixel above the end of the text, which
    // absorbs rounding.
    return { ancho: texto!.width / caja!.width, debajo: boton!.top >= texto!.bottom - 1 };
  }, FECHAS);
  dice(
    abierto.ancho > 0.8 && abierto.debajo,
    `abierto, su texto a todo lo ancho y sus botones debajo (${JSON.stringify(abierto)})`,
  );
  await js(cual => document.querySelector(cual)!.scrollIntoView({ block: 'center' }), FECHAS);
  await revisa('un aviso abierto');
  await foto('s-avisos-abierto');
  // por_anotar goes from 3 to 4 so that the panel receives something different while the notice is
  // open.
  await panel({ ...CON_AVISOS, programa: { estado: 'abierto', por_anotar: 4 } });
  // This has to be read before cerrarTodo(), which is expected to close the body; the second
  // reading, inside the check, comes after it.
  const sigue = await js<boolean>(cuerpo);
  await js('cerrarTodo()');
  dice(
    sigue && !(await js(cuerpo)),
    'lo que se abrió sigue abierto al repintar el panel, y se cierra al cambiar de auditoría',
  );
}

/**
 * The order matters: the tones checked further down are compared by position in this list.
 */
const DE_LA_COMPU = ['memoria-chica', 'falla-actualizacion', 'claude-code-aviso', 'que-cambio'];

/** Lo que la compu tiene que decir espera plegado con los demás avisos, sin taparle nada a la persona. */
async function losDeLaCompu(marco: Marco): Promise<void> {
  const { js, clicEn, lee, pon, revisa, foto } = marco;
  const dice = marco.crearDice('z');
  const novedades = queCambio('0.5.0', '0.6.0', ejemploLoNuevo());
  const alDia = tarjeta('al_dia', revisar('2.1.300', RANGO_EJEMPLO), EN_LA_MAC);
  const falla = {
    clave: 'no_se_instalo',
    titulo: 'No se instaló Varemo 0.0.5',
    folio: 'D-7F3A9C',
    texto: 'Tu compu sigue con la 0.0.4, que funciona igual.',
  };
  await js('fotoPlegados = true');
  // The small-computer answer is put in place before the page asks for it on the next line.
  pon(deLaFila, { compuChica: true });
  await js('varemo.memoriaChica().then(mostrarCompuChica)');
  await js(una => window.mostrarQueCambio(una), novedades);
  await js(una => window.mostrarFallaActualizacion(una), falla);
  await js(una => window.mostrarClaudeCode(una), alDia);
  const vistos = await js(
    cuales =>
      cuales.map(cual => {
        const aviso = document.getElementById(cual)!;
        const cabeza = aviso.querySelector(':scope > .aviso-cabeza')!;
        // The tone is what remains of the chip's classes once the word chip is removed, so "chip
        // warn" gives "warn". A notice without a chip gives undefined.
        return {
          titulo: cabeza.querySelector('.aviso-rotulo')!.textContent,
          alto: Math.round(aviso.getBoundingClientRect().height),
          plegado: cabeza.ariaExpanded === 'false' && cabeza.querySelector('svg') !== null,
          suelto: getComputedStyle(aviso).position === 'fixed',
          tono: cabeza.querySelector('.chip')?.className.replace('chip', '').trim(),
        };
      }),
    DE_LA_COMPU,
  );
  // A fixed position would mean the notice floats over the panel instead of sitting among the
  // others. A height of zero is rejected too, since a hidden notice would otherwise meet the upper
  // limit.
  dice(
    vistos.every(({ alto, plegado, suelto }) => plegado && !suelto && alto > 0 && alto <= 70),
    `los avisos de la compu salen plegados con los demás, cada uno con su ícono (${vistos.map(({ titulo, alto }) => `${titulo}: ${alto} px`).join('; ')})`,
  );
  // The first notice, memoria-chica, is left out, so the expected tones belong to the failure, the
  // Claude Code notice and the news, in that order.
  const tonos = vistos.slice(1).map(({ tono }) => tono);
  dice(
    tonos.join() === 'warn,ok,azul',
    `una falla en amarillo, lo que ya quedó en verde y lo nuevo en azul (${tonos})`,
  );
  const tapados = await js(() =>
    [...document.querySelectorAll('#visor-titulo, .visor-acciones button')]
      .filter(uno => uno.checkVisibility())
      .filter(uno => {
        const { left, top, width, height } = uno.getBoundingClientRect();
        const encima = document.elementFromPoint(left + width / 2, top + height / 2);
        // An element counts as covered only if what lies at its centre is neither inside it nor
        // around it. A centre outside the window yields null and is not counted.
        return encima && !uno.contains(encima) && !encima.contains(uno);
      })
      .map(uno => uno.textContent),
  );
  dice(tapados.length === 0, `sin tapar el título del panel ni sus botones (${tapados})`);
  await js(() => document.querySelector('#memoria-chica')!.scrollIntoView({ block: 'center' }));
  await revisa('los avisos de la compu, plegados');
  await foto('z-avisos-plegados');

  for (const cual of ['memoria-chica', 'falla-actualizacion', 'que-cambio'])
    await clicEn(`#${cual} > .aviso-cabeza`);
  // Each selector turns into an empty text when it is visible and stays as it is otherwise, so the
  // filter below leaves the names of those that are absent or hidden.
  const adentro = await Promise.all(
    [
      '#memoria-chica-texto',
      '#memoria-chica-consejos li',
      '#memoria-chica-listo',
      '#falla-actualizacion-ver',
      '#falla-actualizacion-listo',
      '#que-cambio-lista b',
      '#que-cambio-todo',
    ].map(async cual => ((await lee(cual))?.seVe ? '' : cual)),
  );
  const faltan = adentro.filter(Boolean);
  dice(faltan.length === 0, `al abrirlos, cada uno trae todo lo suyo (faltan: ${faltan})`);
  await revisa('los avisos de la compu, abiertos');
  await js(() => document.querySelector('#que-cambio')!.scrollIntoView({ block: 'start' }));
  await foto('z-avisos-abiertos');
}

export const avisos = recorrido({ nombre: 'avisos' }, async marco => {
  const { js, panel, lee } = marco;
  // formaNueva(3) supplies the sentence, and the check below expects that same 3 in the text the
  // panel shows.
  await panel({ mientras: { ...mientras!, hechos: formaNueva(3) } });
  const puesta = await lee('#mientras');
  marco.crearDice('forma-0013')(
    puesta?.texto.includes(
      'Las copias en el legajo de 3 papeles aprobados recibieron lo nuevo de la forma',
    ) && puesta.texto.includes('lo que se aprobó no cambió'),
    `«Mientras no estabas» dice a cuántos papeles aprobados les llegó la forma nueva (${puesta?.texto.slice(-360)})`,
  );
  await enLasDos(marco, sufijo =>
    pantalla(marco, 'forma-mientras-aprobados', 'Mientras no estabas', sufijo),
  );
  const deLosWord =
    'Volvió a ordenar 2 papeles terminados y sin aprobar con lo nuevo de la forma (al pie de los Word va sólo su página): su texto quedó igual';
  await panel({ mientras: { ...mientras!, hechos: [deLosWord] } });
  await pantalla(marco, 'forma-mientras-word', 'su texto quedó igual');
  // This is the shape crearMientras gives when nobody was away and only the team has news: no
  // hours, no spending and solo set to equipo.
  const soloEquipo = { horas: null, gasto: null, solo: 'equipo' } as const;
  await panel({ mientras: { ...soloEquipo, partes: delEquipo } });
  await enLasDos(marco, sufijo =>
    pantalla(marco, 'mientras-equipo', 'En las otras compus de tu equipo', sufijo),
  );
  await panel(CON_AVISOS);
  // The scroll sits inside the callback so that it is repeated before each capture.
  await enLasDos(marco, async sufijo => {
    await js(() => document.querySelector('#aviso-fuera')!.scrollIntoView());
    await pantalla(marco, 'avisos-plegados', 'La preparación sigue en curso', sufijo);
  });
  // plegados relies on the notices that CON_AVISOS has just put on the panel.
  await marco.parte('plegados', () => plegados(marco));
  // The panel is set again without CON_AVISOS, because the next part brings in its notices through
  // the page's own functions.
  await panel();
  await marco.parte('los de la compu', () => losDeLaCompu(marco));
});
