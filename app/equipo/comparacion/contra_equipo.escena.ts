// Los papeles de Varemo contra los que hizo el equipo: su resumen en «Avance», la sección, la hoja de cada clase, y lo
// que de eso ve el socio en su copia.

import { auditoriaComparada } from '../../../photo/auditoria_comparada.ts';
import {
  abrirSeccion,
  abrirSuCopia,
  entrarAlDespacho,
} from '../../../photo/copias_del_despacho.ts';
import { PANEL } from '../../../photo/ejemplo_panel.ts';
import { type Marco, recorrido } from '../../../photo/marco.ts';
import { foto as deLasCopias } from '../../distancia/copias/principal/ejemplo.ts';
import { juntoParaElVisor } from './comun/panel.ts';
import { foto as laComparacion } from './principal/ejemplo.ts';

const ANA = 'Ana Solís';
const CERRAR = '#contra-cerrar';
const SIN_PROGRAMA = 'A esta compu le falta LibreOffice: con él se arman las páginas.';
const VER = (n: number) => `#equipo-filas > :nth-child(${n}) .boton-vidrio:not(.platicar-tarjeta)`;

type Chip = readonly [texto: string, tono: string];

/** Las pastillas que hay en cada elemento, con su tono. */
const chips = ({ js }: Marco, cual: string) =>
  js(
    donde =>
      [...document.querySelectorAll(`${donde} .chip`)].map((chip): [string, string] => [
        chip.textContent!,
        ['ok', 'warn', 'rojo', 'azul'].find(tono => chip.matches(`.${tono}`)) ?? '',
      ]),
    cual,
  );
const iguales = (hay: unknown, esperadas: readonly Chip[]) =>
  JSON.stringify(hay) === JSON.stringify(esperadas);

const traer = ({ js }: Marco, cual: string, block: ScrollLogicalPosition = 'center') =>
  js(
    (donde, a) => document.querySelector(donde)!.scrollIntoView({ block: a, behavior: 'instant' }),
    cual,
    block,
  );

/** Lo que se lee en la hoja abierta. */
async function leerHoja(marco: Marco) {
  const { js, lee } = marco;
  const textos = await js(() => {
    const de = (cual: string) =>
      [...document.querySelectorAll(`#contra-equipo ${cual}`)]
        .filter(uno => uno.checkVisibility())
        .map(uno => (uno as HTMLElement).innerText.replace(/\s+/g, ' ').trim());
    return {
      titulo: de('#contra-titulo, #contra-sub'),
      lados: de('.contra-lado'),
      difs: de('#contra-difs .contra-dif'),
      fuentes: de('#contra-difs .fuente button').filter(uno => uno === 'Abrir la fuente').length,
      solo: de('#contra-solo .contra-dif'),
      noCuentan: de('#contra-no-cuentan').join(),
      estado: de('#contra-estado').join(),
      archivos: de('#contra-estado .nombre-carpeta'),
    };
  });
  return {
    ...textos,
    cuentas: await chips(marco, '#contra-cuentas'),
    veredictos: await chips(marco, '#contra-difs .veredicto'),
    marcar: (await lee('#contra-marcar'))?.seVe === true,
    botones: (await lee('#contra-acciones'))?.botones ?? [],
  };
}

async function enSuHoja(marco: Marco, boton: string, adentro: () => Promise<unknown>) {
  const { clicEn, esperaHoja, hasta } = marco;
  await clicEn(boton);
  await esperaHoja('contra-equipo');
  await adentro();
  await clicEn(CERRAR);
  await hasta(`document.querySelector('#contra-equipo').hidden`);
}

const RESUMEN: readonly Chip[] = [
  ['1 igual', 'ok'],
  ['1 con diferencias', 'warn'],
  ['1 espera al del equipo', ''],
  ['1 en duda', 'warn'],
];

async function laSeccion(marco: Marco): Promise<void> {
  const { js, dice, lee, clicEn, foto, revisa, diseno } = marco;
  await traer(marco, '#avance-equipo');
  const resumen = await chips(marco, '#avance-equipo');
  const resumido = await lee('#avance-equipo');
  dice(
    iguales(resumen, RESUMEN) && resumido?.texto.toLowerCase().startsWith('contra el equipo'),
    `arriba, en la tarjeta del avance, el resumen en pastillas con sus colores (${resumido?.texto} ${JSON.stringify(resumen)})`,
  );
  const [frase, parejas] = await js(() => {
    const suyo = document.querySelector('#avance-equipo')!;
    const medio = (cual: string) => {
      const { top, bottom } = suyo.querySelector(cual)!.getBoundingClientRect();
      return (top + bottom) / 2;
    };
    return [suyo.ariaLabel, Math.abs(medio('.etiqueta') - medio('.chip')) <= 1] as const;
  });
  dice(
    parejas && frase === 'Comparado con el equipo: 2 papeles, 1 igual, 1 con diferencias',
    `y su frase completa para quien no ve la pantalla (${frase})`,
  );
  const cerrada = await js(() => [
    document.querySelector('#lista-equipo .plegable-boton')!.ariaExpanded,
    document.querySelector('#cuenta-equipo')!.textContent,
  ]);
  dice(
    cerrada.join() === 'false,4',
    `la sección «Contra el equipo», cerrada, con cuántos trae (${cerrada})`,
  );
  await diseno('el resumen contra el equipo');
  await foto('l-resumen');

  await clicEn('#avance-equipo');
  const filas = await js(() =>
    [...document.querySelectorAll('#equipo-filas > *')].map(fila => ({
      nombre: fila.querySelector('.nombre-papel')!.textContent!,
      botones: [...fila.querySelectorAll('button')]
        .map(uno => uno.textContent!)
        .filter(uno => !/^Ver (más|menos)/.test(uno)),
      nota: fila.querySelector('.nota-papel')!.textContent!,
      archivos: [...fila.querySelectorAll('.archivo-equipo')].map(
        uno =>
          `${uno.querySelector('.nombre-carpeta')!.textContent} ${uno.querySelector('.lugar-carpeta')!.textContent}${uno.querySelector('svg') ? '' : ' (sin ícono)'}`,
      ),
    })),
  );
  const suyas = await chips(marco, '#equipo-filas');
  dice(
    (await lee('#equipo-resumen'))?.texto ===
      'Comparado con el equipo: 2 papeles, 1 igual, 1 con diferencias.' &&
      filas.length === 4 &&
      filas.every(({ botones }) => botones.join() === 'Ver'),
    `al picarle, se abre su sección: la frase y un renglón por papel con «Ver» (${filas.map(({ nombre }, n) => `${nombre}: ${suyas[n]?.[0]}`).join('; ')})`,
  );
  dice(
    iguales(suyas, [
      ['4 diferencias', 'warn'],
      ['Igual', 'ok'],
      ['Espera al equipo', ''],
      ['En duda', 'warn'],
    ]),
    'cada papel con su color: con diferencias por revisar, igual, el del equipo en curso y en duda',
  );
  const [primera, , tercera, cuarta] = filas;
  dice(
    primera?.nota.includes('Se emparejó con éste del equipo: el mismo nombre') &&
      primera.archivos.join() === 'Revisión de bancos 2026.xlsx Del equipo' &&
      tercera?.nota.startsWith(
        'Se emparejó con éste del equipo por un nombre parecido y la carpeta de su rubro, pero sus hojas y títulos no coinciden del todo: revisa que sean el mismo papel.',
      ) &&
      tercera.archivos.join() === 'Circularización clientes 2026.xlsx Del equipo' &&
      !cuarta?.nota.includes('emparejó') &&
      cuarta?.archivos.length === 2 &&
      !filas.some(({ nota }) => /[«“"][^»”"]*\.xlsx/.test(nota)),
    `cada papel emparejado dice por qué, con su archivo del equipo aparte (su ícono, su nombre y de dónde viene); el de nombre parecido, primero, que revisen que sea el mismo papel; en duda, sus dos archivos (${JSON.stringify(filas.map(({ nota, archivos }) => [nota, archivos]))})`,
  );
  const escrito = await js<string>(
    `['#lista-equipo', '#contra-como'].map(cual => document.querySelector(cual).textContent).join(' ')`,
  );
  const internas = escrito.match(/agente juez|corrida en frío|esfuerzo|el juez/gi) ?? [];
  marco.crearDice('v')(
    internas.length === 0,
    `con las palabras de todos los días (${internas.join(', ') || 'ninguna de adentro'})`,
  );
  await revisa('la sección contra el equipo');
  await foto('l-seccion');
}

const DIFERENCIAS: readonly Chip[] = [
  ['240 datos iguales', 'ok'],
  ['1 cifra distinta', 'warn'],
  ['1 nota distinta', 'warn'],
  ['2 marcas distintas', 'warn'],
];
const VEREDICTOS: readonly Chip[] = [
  ['Varemo tenía razón', ''],
  ['Los dos: es criterio', ''],
  ['El equipo tenía razón', ''],
  ['Por revisar contra la fuente', 'warn'],
];

async function conDiferencias(marco: Marco): Promise<void> {
  const { js, dice, clicEn, foto, revisa, diseno, espera } = marco;
  const hay = await leerHoja(marco);
  const [primera = '', , tercera = ''] = hay.difs;
  dice(
    hay.titulo.join('|') === 'Contra el equipo · Efectivo en caja y bancos|Revisión de bancos' &&
      hay.lados.length === 2 &&
      hay.lados[0]!.startsWith('Varemo') &&
      hay.lados[1]!.startsWith('El equipo') &&
      hay.lados[1]!.includes(ANA),
    `la hoja de un papel: los dos lado a lado, quién lo guardó y si ya terminó (${hay.titulo}: ${hay.lados.join(' | ')})`,
  );
  dice(
    iguales(hay.cuentas, DIFERENCIAS),
    `cuántos iguales y cuántos distintos, en pastillas (${JSON.stringify(hay.cuentas)})`,
  );
  dice(
    hay.difs.length === 4 &&
      ['BANCOS!F14, en los dos', '184,250.00', '148,250.00', 'Diferencia: 36,000.00'].every(uno =>
        primera.includes(uno),
      ),
    `cada diferencia con su celda en los dos, sus dos valores y cuánto (${primera})`,
  );
  dice(
    iguales(hay.veredictos, VEREDICTOS) &&
      hay.fuentes === 2 &&
      primera.includes('Estado de cuenta diciembre.pdf · la carpeta del cliente · página 2'),
    `quién tenía razón, con su fuente y «Abrir la fuente»; la que falta, por revisar, en amarillo (${JSON.stringify(hay.veredictos)})`,
  );
  dice(
    primera.includes('pendientes del encargado (P12)') && tercera.includes('propuesta a prueba'),
    'y lo que pasó después: al encargado o a su instructivo',
  );
  dice(
    hay.solo.length === 1 &&
      hay.solo[0]!.includes('Sólo en el del equipo · Un ajuste · BANCOS!B30') &&
      hay.noCuentan === 'No cuentan: 4 celdas de la firma y la fecha de quien lo hizo.',
    `lo que sólo trae uno, aparte, y lo que no cuenta, dicho (${hay.solo} ${hay.noCuentan})`,
  );
  dice(
    JSON.stringify(hay.botones) ===
      '[["Abrir el de Varemo",""],["Abrir el del equipo",""],["Ver los dos juntos","principal"]]' &&
      !hay.marcar,
    `abajo, abrir cada uno y verlos juntos, lo principal (${JSON.stringify(hay.botones)})`,
  );
  await revisa('la hoja contra el equipo');
  await foto('l-hoja');
  await traer(marco, '#contra-difs-bloque', 'start');
  await foto('l-hoja-diferencias');
  await traer(marco, '#contra-foto-bloque', 'end');
  await diseno('la hoja contra el equipo, abajo');
  await foto('l-hoja-abajo');
  await clicEn('#contra-cuentas [data-filtro="marca"]');
  await marco.hasta(`document.querySelectorAll('#contra-difs .contra-dif').length === 2`);
  await foto('l-hoja-marcas');
  await clicEn('#contra-difs-todas');

  // Recién abierta, la hoja no toma un clic que ya venía en camino.
  await espera(800);
  await clicEn('#contra-abrir-equipo');
  await marco.hasta(`document.querySelector('#contra-abrir-equipo').matches(':enabled')`);
  dice(
    laComparacion.abierto?.lado === 'equipo',
    `abrir el del equipo (en las fotos no se abre: sólo se pide) (${JSON.stringify(laComparacion.abierto)})`,
  );
  await traer(marco, '#contra-foto-bloque', 'end');
  await clicEn('#contra-foto');
  const como = await js(() => document.querySelector('#contra-como')!.textContent!);
  const { lado, pagina } = laComparacion.abierto ?? {};
  marco.crearDice('r')(
    lado === 'foto' &&
      pagina === 1 &&
      como.includes('“Ver los dos juntos” arma una imagen de cada página que cambia'),
    `«Ver los dos juntos», con una sola página ya armada, la abre (en las fotos sólo se pide) (${lado} ${pagina})`,
  );
  await clicEn('#contra-como > summary');
  await traer(marco, '#contra-como', 'end');
  await foto('r-contra-juntos');
}

async function enCurso(marco: Marco): Promise<void> {
  const { js, dice, foto, diseno, controles } = marco;
  const hay = await leerHoja(marco);
  dice(
    hay.marcar &&
      hay.estado.includes('no cambia desde hace 9 días') &&
      hay.estado.includes('márcalo terminado') &&
      hay.difs.length === 0 &&
      JSON.stringify(hay.botones) === '[["Abrir el de Varemo",""],["Abrir el del equipo",""]]',
    `el del equipo en curso: por qué no se compara, y «Ya está terminado» con tu nombre (${hay.estado} ${JSON.stringify(hay.botones)})`,
  );
  dice(
    hay.estado.includes('revisa que sean el mismo papel') &&
      hay.lados[1]?.includes('Circularización clientes 2026.xlsx') &&
      hay.archivos.length === 0,
    `y, emparejado por un nombre parecido, que revisen que sea el mismo papel; su archivo, en su lado (no repetido arriba) (${hay.lados[1]} ${hay.archivos})`,
  );
  await js(quien => {
    document.querySelector<HTMLInputElement>('#contra-quien')!.value = quien;
  }, ANA);
  await traer(marco, '#contra-marcar');
  await diseno('el del equipo en curso');
  await controles('el del equipo en curso');
  await foto('l-hoja-en-curso');
}

async function enDuda(marco: Marco): Promise<void> {
  const { dice, foto } = marco;
  const hay = await leerHoja(marco);
  dice(
    hay.estado.includes('En duda') &&
      hay.estado.includes('Le quedan casi igual dos del equipo') &&
      hay.lados[1]?.includes('Todavía no se sabe cuál') &&
      !hay.lados[1].includes('no está en la carpeta') &&
      hay.archivos.join() === 'Movimiento posterior.xlsx,Movimiento posterior final.xlsx',
    `en duda: dice cuáles dos le quedan igual, aparte y con su ícono, y no compara (${JSON.stringify(hay.archivos)} ${hay.lados[1]})`,
  );
  await foto('l-hoja-en-duda');
}

/** Las páginas que no se pudieron armar, y las de dos que se imprimen igual. */
async function lasPaginas(marco: Marco): Promise<void> {
  const { pon, foto, revisa } = marco;
  const registro = structuredClone(laComparacion.registro);
  const [una, otra] = registro.ejercicios![laComparacion.ejercicio]!.papeles!;
  una!.comparacion!.foto = { nota: SIN_PROGRAMA };
  otra!.comparacion!.foto = { igual: true, nota: 'Los dos se imprimen igual.' };
  pon(laComparacion, { registro });
  for (const [n, nombre] of [
    [1, 'contra-sin-paginas'],
    [2, 'contra-iguales'],
  ] as const)
    await enSuHoja(marco, VER(n), async () => {
      await traer(marco, '#contra-foto-bloque');
      await revisa(`la hoja, ${nombre}`);
      await foto(nombre);
    });
}

/** De un programa de trabajo se comparan sus procedimientos, no sus cifras. */
async function porProcedimiento(marco: Marco): Promise<void> {
  const { pon, dice, lee, js, revisa, foto } = marco;
  const { registro: antes } = laComparacion;
  const registro = structuredClone(antes);
  const solo = (n: number, quien: 'varemo' | 'equipo', texto: string) => ({
    n,
    quien,
    tipo: 'procedimiento',
    hoja: 'Hoja',
    celda: `B${n}`,
    que: texto,
    texto,
  });
  registro.ejercicios![laComparacion.ejercicio]!.papeles![0]!.comparacion = {
    estado: 'diferencias',
    cuentas: { dato: { iguales: 42, distintas: 0 } },
    diferencias: [],
    solo_uno: [
      solo(2, 'equipo', 'Revisar la reestructura de la deuda'),
      solo(3, 'varemo', 'Leer las actas del año'),
    ],
    procedimientos: {
      iguales: 42,
      titulo: 'PROCEDIMIENTO',
      otras_palabras: [
        {
          varemo: { celda: 'B5', texto: 'Confirmar los saldos con terceros' },
          equipo: { celda: 'C7', texto: 'Mandar la confirmación de saldos' },
        },
      ],
    },
  };
  pon(laComparacion, { registro });
  await enSuHoja(marco, VER(1), async () => {
    await traer(marco, '#contra-proc-bloque', 'start');
    const grupos = await js(() => document.querySelector('#contra-proc')!.childElementCount);
    const nota = (await lee('#contra-proc-nota'))?.texto;
    dice(
      (await lee('#contra-proc-titulo'))?.texto === 'Por procedimiento' &&
        nota?.includes('42 dicen lo mismo') &&
        grupos === 3,
      `“Por procedimiento”, con sus tres cosas (${grupos}): ${nota}`,
    );
    await revisa('“Por procedimiento”');
    await foto('ah-por-procedimiento');
  });
  pon(laComparacion, { registro: antes });
}

/** Al revisar el papel también se dice. */
async function alRevisar(marco: Marco): Promise<void> {
  const { clicEn, foto } = marco;
  await clicEn('[data-seccion="revisar"] .plegable-boton');
  await clicEn('#revisar-filas [data-estado="listo"] .boton-acento');
  await clicEn('#aprobar-contra .sub-boton');
  await traer(marco, '#aprobar-contra');
  await foto('contra-al-revisar');
  await clicEn('#aprobar-cerrar');
}

/** El socio lo ve en la fila de la auditoría y en su copia, sin abrir nada. */
async function elSocio(marco: Marco): Promise<void> {
  const { js, dice, lee, foto, diseno } = marco;
  await js('revisarDelDespacho().then(() => null)');
  await entrarAlDespacho(marco);
  const fila = await lee('.despacho-equipo');
  const suyas = await chips(marco, '.despacho-equipo');
  dice(
    fila?.texto.startsWith('Contra el equipo') && iguales(suyas, RESUMEN.slice(0, 3)),
    `en «Del despacho», la fila de la auditoría con sus pastillas (${suyas.map(([texto]) => texto).join(', ') || 'sin fila'})`,
  );
  await diseno('Del despacho, contra el equipo');
  await foto('l-despacho');

  await abrirSuCopia(marco, 'Empresa Prueba');
  dice(
    (await lee('#letrero-solo-ver'))?.seVe &&
      (await lee('#lista-equipo'))?.seVe &&
      (await lee('#avance-equipo'))?.seVe,
    'en la copia del socio, el resumen y la sección',
  );
  await abrirSeccion(marco, 'lista-equipo');
  await foto('l-solo-ver');
  await enSuHoja(marco, VER(1), async () => {
    const hay = await leerHoja(marco);
    dice(
      hay.difs.length === 4 &&
        hay.botones.length === 0 &&
        hay.fuentes === 0 &&
        !hay.marcar &&
        hay.veredictos[0]?.[0].includes('Varemo tenía razón') &&
        /Fuente: \S+/.test(hay.difs[0]!),
      `y la hoja, sólo para ver: quién tenía razón y su fuente, sin abrir archivos ni marcar nada (${JSON.stringify([hay.botones, hay.fuentes, hay.veredictos])})`,
    );
    await diseno('la hoja en la copia del socio');
    await foto('l-solo-ver-hoja');
  });
}

export const contraEquipo = recorrido(
  { nombre: 'contraEquipo', etiqueta: 'contra' },
  async marco => {
    const { app, js, panel, parte, pon } = marco;
    const { trabajo, registro, ejercicio } = await auditoriaComparada(app);
    pon(laComparacion, { registro, ejercicio });
    // El mismo papel espera que lo aprueben.
    const suyo = { rubro: '500', nombre: 'Revisión de bancos', corrida: 'foto' };
    await panel({
      avance: {
        ...PANEL.avance!,
        rubros: PANEL.avance!.rubros.map(uno =>
          uno.clave === '500' ? { ...uno, nombre: 'Efectivo en caja y bancos' } : uno,
        ),
        papeles: [{ ...suyo, estado: 'listo' }, ...PANEL.avance!.papeles.slice(1)],
      },
      contraEquipo: juntoParaElVisor(registro, ejercicio, []),
    });
    await parte('la sección', () => laSeccion(marco));
    await parte('con diferencias', () => enSuHoja(marco, VER(1), () => conDiferencias(marco)));
    await parte('en curso', () => enSuHoja(marco, VER(3), () => enCurso(marco)));
    await parte('en duda', () => enSuHoja(marco, VER(4), () => enDuda(marco)));
    await parte('sus páginas', () => lasPaginas(marco));
    await parte('por procedimiento', () => porProcedimiento(marco));
    await parte('al revisar', () => alRevisar(marco));
    pon(deLasCopias, { trabajo });
    await parte('el socio', () => elSocio(marco));
    pon(deLasCopias, { trabajo: null });
    // Las copias de ejemplo, otra vez como las ven las demás escenas.
    await js('abrirDespacho({ forzar: true }).then(salirDelDespacho)');
  },
);
