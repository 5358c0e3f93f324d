// «Tu equipo»: esta compu, quién hace qué, lo que pueden hacer y el reparto de la auditoría; con tres personas y con una
// docena, como quien lo aprueba y como auxiliar, y sin internet.

import { GENTE } from '../../../photo/despacho_grande.ts';
import { conLateral, enHoja, enLasDos, pantalla } from '../../../photo/escena.ts';
import { type Marco, recorrido } from '../../../photo/marco.ts';
import { foto as deLaCapacidad } from '../../fila/capacidad/principal/ejemplo.ts';
import { ENCARGADA, TITULAR } from '../entre_compus/comun/ejemplo.ts';
import type { SplitSuggestion, TeamBoardAnswer } from './comun/registros.ts';
import { siglasDe } from './comun/siglas.ts';
import { foto as delReparto } from './principal/ejemplo.ts';

const AREAS: readonly [string, string][] = [
  ['500', 'Efectivo en caja y bancos'],
  ['1500', 'Cuentas por cobrar a clientes y partes relacionadas'],
  ['2000', 'Inventarios y costo de ventas'],
  ['3000', 'Propiedades, planta y equipo'],
  ['5000', 'Impuestos a la utilidad y PTU'],
];
const PAPELES = [
  'Cédula sumaria',
  'Integración al cierre',
  'Pruebas de detalle',
  'Corte de documentos',
  'Confirmaciones de saldos con terceros',
  'Hechos posteriores al cierre',
  'Revelaciones',
  'Conciliación del auxiliar contra la balanza de comprobación de diciembre',
];

/** Once personas con una o dos compus. */
function equipoGrande(): { tablero: TeamBoardAnswer; sugerido: SplitSuggestion } {
  const personas = GENTE.filter(({ estado }) => estado === 'activa').map(({ id, nombre }) => ({
    id,
    nombre: nombre!,
    siglas: siglasDe(nombre!),
  }));
  const hace = (minutos: number) => new Date(Date.now() - minutos * 60_000).toISOString();
  const compus = personas.slice(0, -1).flatMap(({ id, nombre }, i) =>
    (i === 4 ? ['Laptop', 'Compu del despacho'] : ['Laptop']).map(cual => ({
      compu_nombre: `${cual} de ${nombre.split(' ')[0]}`,
      persona_id: id,
      mia: i === 0,
      en_linea: i % 4 !== 3,
      en_uso: i % 2 === 0,
      noche: i % 3 === 1,
      en_fila: i % 3,
      semana: [41, 22, 93, 78, 12, 55][i % 6]!,
      cinco: i % 5 === 4 ? null : 9 + i * 7,
      ultimo: hace(i % 4 === 3 ? 1500 : 2),
      version: i === 5 ? '0.5.0' : '0.6.0',
    })),
  );
  const pueden = personas.filter((_, i) => i < 10 && ![1, 2, 7, 8].includes(i));
  const papeles = AREAS.flatMap(([rubro, area], a) =>
    PAPELES.map((papel, p) => {
      const quien = pueden[(a + (p < 4 ? 0 : 1)) % pueden.length]!;
      const comun = { rubro, papel, relacion: rubro, persona_id: quien.id };
      if (a === 0 && p < 2) return { ...comun, origen: 'programa' as const };
      const motivo = `va con lo demás de ${area}; le queda ${59 - a * 8} % de su semana`;
      return { ...comun, origen: 'sugerido' as const, motivo };
    }),
  );
  return {
    tablero: { activo: true, yo: { persona_id: personas[0]!.id }, personas, compus, apartados: [] },
    sugerido: { personas, papeles, puede: true, aprueban: [personas[0]!.nombre] },
  };
}

const QUIEN = 'Quién hace qué';
const CAPACIDAD = 'Cuánto puede hacer tu equipo';
const REPARTO = 'El reparto de esta auditoría';

const traer = ({ js }: Marco, titulo: string) =>
  js(
    dice =>
      [...document.querySelectorAll('#equipo .parte-hoja')]
        .find(una => una.querySelector('h3')?.textContent === dice)!
        .scrollIntoView({ block: 'start' }),
    titulo,
  );

/** Abre la hoja ya leída, con lo que pueden hacer ya calculado. */
const enLaHoja = (marco: Marco, paso: () => Promise<unknown>) =>
  conLateral(marco, () =>
    enHoja(marco, '#equipo-boton', 'equipo', async () => {
      await marco.hasta(
        `document.querySelector('#equipo .capacidad-fila') && document.querySelector('#equipo .equipo-noche')`,
      );
      await paso();
    }),
  );

const igual = (a: unknown, b: unknown) => JSON.stringify(a) === JSON.stringify(b);

async function deTres(marco: Marco): Promise<void> {
  const { js, dice, clicEn, lee, revisa, foto } = marco;
  const visto = await js(() => {
    const textos = (que: string, en: ParentNode = document.querySelector('#equipo-cuerpo')!) =>
      [...en.querySelectorAll(que)].map(uno => uno.textContent!.replace(/\s+/g, ' ').trim());
    const chips = (en: Element, cuales: string, rojos: string) =>
      [...en.querySelectorAll(cuales)].map(
        uno => uno.textContent + (uno.matches(rojos) ? ' (rojo)' : ''),
      );
    const versiones = document.querySelector('.equipo-versiones')!;
    const deCompu = [...document.querySelectorAll<HTMLElement>('.equipo-compu .version')];
    return {
      cabezas: [...document.querySelectorAll('.equipo-persona-cabeza')].map(una => ({
        quien: una.querySelector('strong')!.textContent!,
        cifras: chips(una, '.chip', '.rojo').join(', '),
      })),
      noche: document.querySelector('.equipo-noche input') !== null,
      notas: textos('.nota'),
      fila: textos('.equipo-lista-fila > li'),
      todo: textos('.parte-hoja').join(' '),
      versiones: {
        texto: versiones.textContent,
        ambar: versiones.matches('.cuenta-aviso'),
        deEsta: document.querySelector('.equipo-version')!.textContent,
        compus: deCompu.map(una => [una.textContent, una.matches('.espera')]),
        ayuda: deCompu.find(una => una.matches('.espera'))?.title,
      },
    };
  });
  const { cabezas, versiones } = visto;
  const tope = 'Corre hasta 2 papeles a la vez, de día y de noche: lo que aguanta su memoria.';
  dice(
    cabezas.length === 3 &&
      cabezas[0]!.quien === `${TITULAR} (${siglasDe(TITULAR)}) · tú` &&
      cabezas[0]!.cifras === 'Semana 41 %, 5 horas 18 %' &&
      cabezas[2]!.cifras === 'Semana 93 % (rojo), 5 horas 4 %' &&
      visto.noche &&
      visto.notas.includes(tope) &&
      visto.fila.length === 3,
    `Tu equipo: esta compu y cada persona con las suyas y su límite, sólo el porcentaje (${cabezas.map(una => `${una.quien}: ${una.cifras}`).join(' | ')})`,
  );
  const espera =
    '“Arqueo de caja” (Empresa Prueba) · Esperando memoria libre: hay mucho abierto en esta compu';
  dice(
    visto.fila.some(una => una.includes(espera) && una.includes('En fila')) &&
      visto.todo.includes(
        'Prendida en la noche, recibe más papeles en el reparto, porque sigue trabajando mientras nadie la usa.',
      ) &&
      !visto.todo.includes('mitad'),
    `esta compu: el mismo tope de día y de noche, y lo que espera memoria libre lo dice (${visto.fila.join(' | ')})`,
  );
  await revisa('Tu equipo (si la compu se queda prendida en la noche, y el reparto)');
  await foto('equipo-tablero');

  dice(
    versiones.texto ===
      'Se quedó en una versión de antes: Laptop de Julián (0.5.0). La más nueva es la 0.6.0: se instala sola al cerrar Varemo y volverlo a abrir.' &&
      versiones.ambar &&
      versiones.deEsta === 'Tiene Varemo 0.6.0, la versión más nueva.' &&
      versiones.ayuda === 'Se quedó atrás: la más nueva es la 0.6.0.' &&
      igual(versiones.compus, [
        ['Varemo 0.6.0', false],
        ['Varemo 0.6.0', false],
        ['Varemo 0.5.0', true],
      ]),
    `la versión de cada compu, y la que se quedó atrás, en ámbar ${JSON.stringify(versiones)}`,
  );
  await traer(marco, QUIEN);
  await foto('equipo-versiones');
  const como = '.parte-hoja:has(.equipo-persona) .como-funciona';
  await clicEn(`${como} > summary`);
  const explica = await lee(como);
  dice(
    explica?.texto.includes('“Por aprobar” todavía no lo aprueba nadie'),
    `y su “¿Cómo funciona?” dice qué es “Por aprobar” (${explica?.texto})`,
  );
  await foto('ai-tu-equipo');
  await clicEn(`${como} > summary`);
  await deCadaCompu(marco);
  await sinCincoHoras(marco);
}

/** Su Claude Code y su respaldo, en sus pastillas. */
async function deCadaCompu({ js, crearDice, foto }: Marco): Promise<void> {
  const leer = (cual: string) =>
    js(
      una =>
        [...document.querySelectorAll(`.equipo-compu-cabeza .chip.${una}`)].map(
          ({ textContent, classList }) =>
            `${textContent} ${['rojo', 'warn', 'espera', 'listo'].find(tono => classList.contains(tono)) ?? ''}`.trim(),
        ),
      cual,
    );
  const claude = await leer('claude-code');
  crearDice('g2b')(
    ['Claude Code 2.1.305 rojo', 'Claude Code 2.1.280 warn', 'Claude Code 2.1.300'].every(una =>
      claude.includes(una),
    ),
    `Tu equipo: el Claude Code de cada compu, en rojo el que falla, en amarillo el que se quedó atrás y sin color el probado (${claude.join(', ')})`,
  );
  const respaldos = await leer('respaldo');
  crearDice('h')(
    respaldos.some(una => /^Respaldo: (hoy|ayer).* listo$/.test(una)) &&
      respaldos.includes('Respaldo atrasado espera') &&
      respaldos.includes('Sin respaldo rojo'),
    `y el respaldo de cada una: al día, atrasado o sin respaldo (${respaldos.join(', ')})`,
  );
  await js(() =>
    [...document.querySelectorAll('.equipo-compu')].at(-1)!.scrollIntoView({ block: 'center' }),
  );
  await foto('equipo-respaldo');
}

/** De quien no trae límite de 5 horas sólo se dice el de la semana. */
async function sinCincoHoras(marco: Marco): Promise<void> {
  const { js, hasta, pon, revisa, foto } = marco;
  const dice = marco.crearDice('zz');
  const abre = async (sinCinco: string[]) => {
    pon(delReparto, { sinCinco });
    await js('abrirEquipo()');
    const primera = sinCinco.length > 0 ? 'Semana 41 %' : 'Semana 41 %5 horas 18 %';
    await hasta(`[...document.querySelectorAll('.equipo-persona-cabeza')][0]?.textContent
      .replaceAll('\u00a0', ' ').endsWith('${primera}')`);
  };
  await abre(['titular', 'p1']);
  const visto = await js(() => ({
    suyas: [...document.querySelectorAll('.equipo-persona-cabeza')].map(una =>
      [...una.querySelectorAll('.chip')].map(uno => uno.textContent).join(', '),
    ),
    texto: document.querySelector('#equipo-cuerpo')!.textContent!,
  }));
  dice(
    igual(visto.suyas, ['Semana 41 %', 'Semana 22 %', 'Semana 93 %, 5 horas 4 %']) &&
      !/5 horas (?:sin dato|—)/.test(visto.texto) &&
      visto.texto.includes('esta semana y, si su plan las trae, en sus 5 horas'),
    `quien no trae límite de 5 horas, sólo su semana: ${visto.suyas.join(' | ')}`,
  );
  await traer(marco, QUIEN);
  await revisa('Tu equipo, sin 5 horas');
  await foto('zz-equipo-sin-5-horas');
  await abre([]);
}

const lasCapacidades = ({ js }: Marco) =>
  js(() => {
    const parte = document.querySelector('#equipo-cuerpo .capacidad')!;
    const textos = (que: string) =>
      [...parte.querySelectorAll(que)].map(uno => uno.textContent!.replace(/\s+/g, ' ').trim());
    return {
      titulos: [...document.querySelectorAll('#equipo-cuerpo h3')].map(uno => uno.textContent),
      resumen: textos('.parte-cuerpo > p')[0]!,
      chips: textos('.capacidad-fila .renglon-titulo .chip'),
      meses: [...parte.querySelectorAll('tr')].map(fila =>
        [...fila.children].map(celda => celda.textContent),
      ),
      opciones: textos('.capacidad-opciones > li'),
      texto: parte.textContent!.replace(/\s+/g, ' '),
    };
  });

async function cuantoPueden(marco: Marco): Promise<void> {
  const { js, hasta, pon, aire, foto } = marco;
  const dice = marco.crearDice('capacidad');
  const si = await lasCapacidades(marco);
  dice(
    igual(si.titulos.slice(0, 3), ['Esta compu', QUIEN, CAPACIDAD]),
    `después de quién hace qué, cuánto puede hacer tu equipo (${si.titulos.join(', ')})`,
  );
  dice(
    si.resumen ===
      'Alcanza: tus 3 auditorías terminan a tiempo con lo que hay; 1 todavía no tiene fecha.' &&
      si.chips.join() === 'A tiempo,A tiempo,Sin fecha',
    `cuando alcanza, una línea que lo dice, y cada auditoría con su pastilla (${si.resumen} ${si.chips.join(', ')})`,
  );
  dice(
    si.texto.includes(
      `Hace papeles: ${TITULAR} (tú; Ultra, medido). Caben unos 80 papeles a la semana.`,
    ) &&
      si.texto.includes(`Revisan, aprueban y preguntan: ${ENCARGADA} (Pro), Julián Ortega (Pro).`),
    'quién hace papeles y cuántos caben a la semana, y quién revisa',
  );
  dice(
    si.meses.length === 7 && igual(si.meses[0], ['Mes', 'Caben', 'Se usan']),
    `cada mes, lo que cabe y lo que se usa, en papeles (${si.meses.length} renglones)`,
  );
  dice(
    si.texto.includes('según Anthropic') && !/[—«»]|\$\s?\d|dólar|https?:|support\./.test(si.texto),
    'sin rayas largas, comillas latinas ni precios, y con su fuente, sin la dirección',
  );
  await traer(marco, CAPACIDAD);
  await aire('Tu equipo, cuánto puede hacer');
  await foto('equipo-capacidad');

  pon(deLaCapacidad, { como: 'falta' });
  await js('abrirEquipo()');
  await hasta(`document.querySelector('#equipo .capacidad-opciones')`);
  const no = await lasCapacidades(marco);
  dice(
    no.resumen ===
      'No alcanza para una de tus 3 auditorías. Lo primero: Comercial Muestra, para tener listos los estados financieros 15 días antes de la asamblea (10 de abril de 2027): faltan unos 9 papeles.' &&
      no.chips[1] === 'No alcanza' &&
      no.opciones.length === 5 &&
      !no.texto.includes('asamblea del '),
    `cuando no alcanza: para cuál, para cuándo, cuánto falta y cinco cosas que se pueden hacer (${no.resumen})`,
  );
  dice(
    no.opciones[0]?.includes('con su propia cuenta de Claude') &&
      !/compart/i.test(no.texto) &&
      no.opciones.some(una => una.startsWith('Esa fecha es de ley')),
    `alguien más con su propia cuenta, nunca compartirla, y la fecha de ley no se mueve (${no.opciones.join(' ')})`,
  );
  dice(
    no.texto.includes('con el plan Ultra, unos 80 a la semana') &&
      no.texto.includes('suba de Pro a Ultra') &&
      !/Max (?:5|20)x/.test(no.texto),
    `con los planes como se llaman hoy: ${no.opciones.slice(0, 2).join(' ')}`,
  );
  await js(
    `document.querySelector('#equipo .capacidad-opciones').scrollIntoView({ block: 'center' })`,
  );
  await foto('equipo-capacidad-falta');

  pon(deLaCapacidad, { como: 'aparta' });
  await js('abrirEquipo()');
  await hasta(`document.querySelector('#equipo .capacidad')?.textContent.includes('cada día')`);
  const aparta = await lasCapacidades(marco);
  marco.crearDice('q2')(
    [
      'La revisión de cada día',
      'La preparación de Industrias Prueba',
      'Los límites de Claude cambiaron',
    ].every(titulo => aparta.texto.includes(titulo)),
    `lo que se aparta de lo que cabe: la revisión de cada día, lo que se prepara y un límite que cambió (${aparta.texto.slice(0, 900)})`,
  );
  await js(() =>
    [...document.querySelectorAll('#equipo .capacidad-fila')]
      .find(una => una.textContent!.includes('La revisión de cada día'))!
      .scrollIntoView({ block: 'center' }),
  );
  await foto('q2-capacidad');
  pon(deLaCapacidad, { como: 'alcanza' });
  await js('abrirEquipo()');
  await hasta(`document.querySelector('#equipo .reparto-lista')`);
}

async function elReparto(marco: Marco): Promise<void> {
  const { js, dice, hasta, clicEn, foto } = marco;
  const filas = await js(() =>
    [...document.querySelectorAll('.reparto-papel')].map(una => ({
      quien: una.querySelector('select')!.selectedOptions[0]!.textContent,
      porque: una.querySelector('.detalle')!.textContent,
    })),
  );
  const apagado = await js<boolean>(
    `document.querySelector('[data-pregunta="aprobar-reparto"]').ariaDisabled === 'true'`,
  );
  dice(
    filas.length === 4 &&
      filas[0]!.quien === `${ENCARGADA} (${siglasDe(ENCARGADA)})` &&
      filas[0]!.porque === 'del programa de trabajo' &&
      filas[2]!.porque === `el programa decía ${siglasDe('Julián Ortega')}: se quedó sin límite` &&
      !apagado,
    `el reparto que sugiere Varemo: cada papel con quién y por qué, y “Aprobar el reparto” ${JSON.stringify(filas)}`,
  );
  await traer(marco, REPARTO);
  await foto('equipo-reparto');
  await clicEn('#equipo [data-pregunta="aprobar-reparto"]');
  await pantalla(marco, 'tu-equipo-aprobar', '¿Aprobar el reparto?');
  await clicEn('#equipo .pregunta-quita .boton-acento');
  const listo = 'Listo: 4 papeles quedaron repartidos';
  dice(
    (await hasta(`document.querySelector('#equipo-cuerpo').textContent.includes('${listo}')`)) &&
      delReparto.aprobados.length === 4,
    `al aprobarlo, cada compu ve lo que le toca: ${listo}`,
  );
}

export const tuEquipo = recorrido({ nombre: 'tu-equipo', etiqueta: 'equipo' }, async marco => {
  const { js, hasta, pon, parte } = marco;
  await enLaHoja(marco, async () => {
    await parte('de tres', () => deTres(marco));
    await parte('cuánto pueden', () => cuantoPueden(marco));
    await parte('el reparto', () => elReparto(marco));
  });

  pon(delReparto, equipoGrande());
  await enLasDos(marco, sufijo =>
    enLaHoja(marco, async () => {
      if (sufijo) await pantalla(marco, 'equipo-tablero', 'Corre hasta 2 papeles a la vez', sufijo);
      await traer(marco, QUIEN);
      await pantalla(marco, 'tu-equipo-docena', 'Julián Ortega (JO)', sufijo);
      await traer(marco, REPARTO);
      await pantalla(marco, 'tu-equipo-cuarenta', '40 por repartir', sufijo);
    }),
  );
  pon(delReparto, { soloAuxiliar: true });
  await enLaHoja(marco, async () => {
    await traer(marco, REPARTO);
    const apagado = await js(() => {
      const caja = (uno: Element) => uno.getBoundingClientRect();
      const lista = document.querySelector('#equipo .reparto-lista')!;
      const boton = document.querySelector('#equipo [data-pregunta="aprobar-reparto"]')!;
      const porque = [...document.querySelectorAll('#equipo-cuerpo p')].find(una =>
        una.textContent!.startsWith('Lo aprueba el encargado'),
      )!;
      return {
        boton: boton.ariaDisabled === 'true',
        filas: [...lista.querySelectorAll('select')].every(uno => uno.disabled),
        arriba: caja(porque).bottom <= Math.min(caja(lista).top + 1, caja(boton).top),
        caja: getComputedStyle(porque).backgroundColor !== 'rgba(0, 0, 0, 0)',
      };
    });
    marco.dice(
      Object.values(apagado).every(Boolean),
      `a quien no lo aprueba se le dice por qué antes de la lista, en su caja (${JSON.stringify(apagado)})`,
    );
    await pantalla(marco, 'tu-equipo-auxiliar', 'Lo aprueba el encargado');
    pon(delReparto, { tablero: { error: 'No se pudo llegar a la nube.', por: 'sin_conexion' } });
    await js('abrirEquipo()');
    await hasta(
      `document.querySelector('#equipo-cuerpo').textContent.includes('revisa tu internet')`,
    );
    await traer(marco, 'Tu equipo');
    await pantalla(marco, 'tu-equipo-sin-internet', 'revisa tu internet');
  });
});
