// Lo que el socio decide desde otra ciudad: la lista de lo que decidió, «Así», «Platicarlo» y «Revisar» en la copia, la
// nube que no contesta, y lo que ve la compu que lo aplicó.

import { aireDelTitulo } from '../../../photo/bajo_el_titulo.ts';
import {
  abrirSeccion,
  abrirSuCopia,
  entrarAlDespacho,
  papelDelRubro,
  picarPapel,
  volverAlDespacho,
} from '../../../photo/copias_del_despacho.ts';
import { type Marco, recorrido } from '../../../photo/marco.ts';
import { propone, yaSePlatico } from '../../../photo/platica.ts';
import { foto as deLaNube } from '../../cimientos/nube/principal/ejemplo.ts';
import { foto as deLasCopias } from '../copias/principal/ejemplo.ts';
import { ejemplo, ejemploRastro } from './comun/ejemplo.ts';
import { rastroParaElVisor } from './comun/rastro.ts';
import type { Decision } from './comun/registros.ts';
import { foto as deLasDecisiones } from './principal/ejemplo.ts';

const MINUTO = 60_000;
const SOCIA = 'Laura Medina';
const PAPEL = 'Conciliación bancaria';
const POR_APLICAR = 'A distancia: por aplicar';

/** Los renglones de lo decidido, con sus botones. */
const decididas = ({ js }: Marco, donde: string) =>
  js(
    cual =>
      [...document.querySelectorAll<HTMLElement>(`${cual} .fila-decision`)].map(fila => ({
        texto: fila.textContent!.replace(/\s+/g, ' '),
        botones: [...fila.querySelectorAll('button')].map(uno => uno.textContent!),
      })),
    donde,
  );

const picaEn = ({ js }: Marco, donde: string, texto: string) =>
  js(
    (cual, dice) =>
      [...document.querySelectorAll<HTMLElement>(`${cual} button`)]
        .find(uno => uno.textContent === dice)
        ?.click(),
    donde,
    texto,
  );

/** Contesta el aire que queda bajo su título. */
async function suLista(marco: Marco): Promise<number> {
  const { app, dice, crearDice, foto, revisa, hasta, js, pon } = marco;
  await entrarAlDespacho(marco);
  await hasta(`!document.querySelector('#despacho-decisiones').hidden`);
  await abrirSeccion(marco, 'despacho-decisiones');
  const filas = await decididas(marco, '#decisiones-filas');
  const pastillas = await js(() =>
    [...document.querySelectorAll('#decisiones-pastillas .chip')].map(uno => uno.textContent),
  );
  const laQueDice = (texto: string) => filas.find(una => una.texto.includes(texto));
  const vencida = laQueDice('Venció sin aplicarse');
  dice(
    filas.length === 4 &&
      filas[0]!.texto.includes('Por aplicar') &&
      filas[0]!.botones.includes('Retirar') &&
      laQueDice('Aplicada') &&
      laQueDice('No se aplicó: cambió')?.botones.includes('Velo otra vez') &&
      vencida?.botones.includes('Velo otra vez') &&
      vencida.texto.includes(
        'Pasaron 7 días y la compu de Julián Ortega no la aplicó. Para no aplicar algo viejo, ábrelo y vuelve a decidirlo.',
      ),
    `«Lo que decidiste a distancia»: por aplicar (con «Retirar»), aplicada, no se aplicó porque cambió (con «Velo otra vez») y «Venció sin aplicarse» (con «Velo otra vez») (${pastillas.join(', ') || 'no salió'})`,
  );
  const orillas = await js(() =>
    [...document.querySelectorAll('#decisiones-filas .decision-cabeza .pastillas')].map(una =>
      Math.round(una.getBoundingClientRect().right),
    ),
  );
  crearDice('y')(
    orillas.length > 1 && new Set(orillas).size === 1,
    `las pastillas de sus renglones, con botones o sin ellos, acaban en la misma orilla (${orillas})`,
  );
  const como = await js(
    () => document.querySelector('#despacho-decisiones .como-cuerpo p')!.textContent!,
  );
  crearDice('y')(
    como.includes('como si ahí se hubiera decidido') && !como.includes('programa'),
    `y dice cómo se aplica (${como.slice(0, 160)})`,
  );
  const aire = await aireDelTitulo(marco, '#decisiones-pastillas .chip');
  await revisa('lo que decidiste a distancia');
  await foto('distancia-lista');
  const titulo = await js(() => {
    const boton = document.querySelector('#despacho-decisiones .plegable-boton')!;
    const { left, top, width, height } = boton.getBoundingClientRect();
    return [Math.round(left + width / 2), Math.round(top + height / 2)] as const;
  });
  await app.ventana.mover(...titulo);
  await foto('y-decisiones-cursor');
  await app.ventana.mover(0, 0);

  const [una] = ejemplo(Date.now()).decisiones;
  const hace = (minutos: number) => new Date(Date.now() - minutos * 60_000).toISOString();
  const aplicada = (tipo: Decision['tipo'], minutos: number, texto: string): Decision => ({
    ...una!,
    id: String(minutos).padStart(32, '0'),
    tipo,
    estado: 'aplicada',
    decidida: hace(minutos),
    resultado: { estado: 'aplicada', texto },
  });
  pon(deLasDecisiones, {
    decisiones: {
      decisiones: [
        aplicada('asi_pendiente', 12, 'Aplicada hace 11 min.'),
        aplicada('platica_pendiente', 13, 'Le llegó al asistente hace 12 min.'),
      ],
    },
  });
  await js('refrescarDecisiones(true).then(() => null)');
  const deDos = await js(() =>
    [...document.querySelectorAll('#decisiones-pastillas .chip')].map(suya => suya.textContent),
  );
  marco.crearDice('forma3')(
    deDos.join() === '1 aplicada,1 le llegó',
    `la plática que sólo le llegó al asistente se cuenta aparte (${deDos.join(', ')})`,
  );

  // Lo que platicó aquí y dejó para confirmar, y una que se arrepiente de haber mandado.
  const [primera, ...demas] = ejemplo(Date.now()).decisiones;
  const porConfirmar: Decision = {
    ...primera!,
    id: 'e'.repeat(32),
    tipo: 'autorizar',
    estado: 'por_confirmar',
    objeto: { correccion: 'C4' },
    titulo: 'Autorizar C4',
  };
  pon(deLasDecisiones, { decisiones: { decisiones: [primera!, porConfirmar, ...demas] } });
  await js('refrescarDecisiones(true)');
  for (const [boton, nombre] of [
    ['Retirar', 'distancia-retirar'],
    ['Confirmar', 'distancia-confirmar'],
  ] as const) {
    await picaEn(marco, '#decisiones-filas', boton);
    await hasta(`document.querySelector('#decisiones-filas .pregunta-quita')`);
    await foto(nombre);
    await picaEn(marco, '#decisiones-filas', 'Cancelar');
  }
  pon(deLasDecisiones, { decisiones: null });
  return aire;
}

/** Lo que el asistente recomienda se acepta ahí mismo. */
async function susAsi(marco: Marco): Promise<void> {
  const { js, dice, lee, clicEn, foto, aire, diseno, hasta } = marco;
  await abrirSuCopia(marco, 'Servicios Modelo');
  await abrirSeccion(marco, 'lista-visitas');
  const visitas = await lee('#lista-visitas');
  await clicEn('#aviso-materialidad .aviso-cabeza');
  await js(() => document.querySelector('#aviso-materialidad')!.scrollIntoView({ block: 'start' }));
  const global = await lee('#aviso-materialidad');
  const conAsi = [visitas, global].every(una => una?.botones.some(([texto]) => texto === 'Así'));
  dice(
    conAsi &&
      visitas?.texto.includes('recomendó el periodo') &&
      global?.texto.includes('Global $3.9 millones'),
    `en la copia, el periodo y la materialidad que recomienda el asistente, con «Así» a distancia (${global?.texto} ${visitas?.texto.slice(0, 160)})`,
  );
  await aire('lo recomendado, a distancia');
  await foto('distancia-recomendado');
  await clicEn('#materialidad-asi');
  await clicEn('#aviso-materialidad .pregunta-quita .boton-acento');
  await hasta(
    `document.querySelector('#aviso-materialidad').textContent.includes('${POR_APLICAR}')`,
  );
  const fijada = await lee('#aviso-materialidad');
  dice(
    fijada?.texto.includes(POR_APLICAR) && !fijada.botones.some(([texto]) => texto === 'Así'),
    `«Así» en la materialidad: queda por aplicar, y lo dice (${fijada?.texto})`,
  );

  await abrirSeccion(marco, 'lista-pendientes');
  const decide = await js(() =>
    [...document.querySelectorAll('#pendientes-filas .fila-lista:first-child .a-distancia')]
      .filter(uno => uno.checkVisibility())
      .map(uno => uno.textContent),
  );
  dice(
    decide.join() === 'Así,Platicarlo',
    `un pendiente en la copia: «Así» y «Platicarlo», a distancia (${JSON.stringify(decide)})`,
  );
  await diseno('Así a distancia');
  await foto('distancia-asi');
}

const DICE =
  'Si el proveedor tampoco contesta esta vez, ¿bastan sus pagos posteriores al cierre o le pedimos también sus facturas?';
const CONTESTA =
  'Bastan si cubren todo su saldo al cierre: son el procedimiento alternativo que pide la NIA 505 (párrafo 12) cuando no contesta. Si no lo cubren, se piden también sus facturas del periodo. Si te parece, “Así” la deja con la recomendación.';

/** A un pendiente se le escribe desde su hoja, y ahí mismo contesta su asistente. */
async function platicarlo(marco: Marco): Promise<void> {
  const { js, lee, clicEn, foto, revisa, esperaHoja, hasta } = marco;
  const dice = marco.crearDice('r');
  await picaEn(marco, '#pendientes-filas .fila-lista', 'Platicarlo');
  await esperaHoja('pendiente');
  const caja = await lee('#platica-distancia');
  const pie = (await lee('#pendiente-pie'))?.texto ?? '';
  const vacia = await js(
    () => document.querySelector<HTMLTextAreaElement>('#platica-distancia-texto')!.placeholder,
  );
  dice(
    caja?.seVe &&
      vacia.includes('Lo que le dices al asistente') &&
      pie.startsWith(
        'Le llega al asistente de la compu que la lleva, cuando se prenda: lo revisa contra la evidencia y la norma y te contesta aquí',
      ) &&
      JSON.stringify(caja.botones) === '[["Cancelar",""],["Mandar","principal"]]',
    `«Platicarlo» abre su caja en la hoja del pendiente (${vacia}: ${pie.slice(0, 70)}…)`,
  );
  await clicEn('#platica-distancia-texto');
  await marco.app.ventana.escribir(DICE);
  const principales = (await lee('#pendiente'))?.botones.filter(
    ([, clase]) => clase === 'principal',
  );
  dice(
    principales?.join() === 'Mandar,principal',
    `mientras se escribe, lo principal de la hoja es «Mandar»: «Así» espera (${principales?.join()})`,
  );
  await revisa('«Platicarlo» desde la copia');
  await foto('r-platica-distancia');
  await clicEn('#platica-distancia-mandar');
  await hasta(`document.querySelector('#platica-distancia').hidden`);
  const mensaje = (await lee('#pendiente-mensaje'))?.texto ?? '';
  const tipo = deLasDecisiones.decisiones?.decisiones[0]?.tipo;
  dice(
    mensaje.startsWith('Mandado: le llega al asistente de la compu que la lleva') &&
      tipo === 'platica_pendiente',
    `al mandarlo, viaja como una decisión a distancia, cifrada, y lo dice (${mensaje.slice(0, 60)}…)`,
  );
  await clicEn('#pendiente-cerrar');

  const hace = (minutos: number) => new Date(Date.now() - minutos * MINUTO).toISOString();
  const escrito = {
    quien: SOCIA,
    texto: DICE,
    fecha: hace(45),
    respuesta: { texto: CONTESTA, fecha: hace(38) },
  };
  await conLaCopia(marco, `copia.pendientes.abiertas[0].escritos = [${JSON.stringify(escrito)}]`);
  await clicEn('#pendientes-filas .fila-lista button');
  await esperaHoja('pendiente');
  const partes = await js(() => {
    const detalle = document.querySelector('#pendiente-detalle')!;
    detalle.querySelector('dd:last-child')!.scrollIntoView({ block: 'end' });
    return [...detalle.querySelectorAll('dt')].map(uno => uno.textContent!);
  });
  dice(
    partes.some(uno => uno.startsWith(`${SOCIA}, a distancia`)) &&
      partes.some(uno => uno.startsWith('El asistente le contestó')),
    `en la hoja del pendiente, lo que platicó y lo que le contestó el asistente (${partes.slice(-2).join(' · ')})`,
  );
  await marco.aire('lo que le contestó el asistente, a distancia');
  await foto('r-platica-respuesta');
  await clicEn('#pendiente-cerrar');
}

/** La misma copia, con algo más, como si acabara de llegar. */
const conLaCopia = ({ js }: Marco, cambio: string) =>
  js(`varemo.abrirVista({ empresa: 'c'.repeat(32), ejercicio: '2026' }).then(copia => {
    ${cambio};
    pintarVisor(copia);
  })`);

const de = 'De la carpeta del cliente';
const FUENTES = [
  {
    archivo: 'Estado de cuenta octubre.pdf',
    de,
    lugar: 'página 1, saldo final',
    liga: 'https://ejemplo.sharepoint.com/legajo/estado_de_cuenta.pdf',
  },
  { archivo: 'Balanza octubre.xlsx', de, lugar: 'hoja Balanza, renglón 12' },
];

const FALTA = 'Falta la conciliación de noviembre: que el papel la explique.';

/** Lo que ofrece el pie de la hoja con que se revisa, y lo que dice. */
const elPie = ({ js }: Marco) =>
  js(() => {
    const mensaje = document.querySelector('#aprobar-mensaje')!;
    return {
      botones: [...document.querySelectorAll('.aprobar-botones button')]
        .filter(uno => uno.checkVisibility())
        .map(uno => uno.textContent)
        .join(),
      vacia: document.querySelector<HTMLTextAreaElement>('#aprobar-nota')!.placeholder,
      mensaje: mensaje.checkVisibility() ? mensaje.textContent! : '',
    };
  });

/** Sin haberlo abierto no se aprueba; con su copia a la vista, sí. */
async function unPapel(marco: Marco): Promise<void> {
  const { js, dice, lee, clicEn, foto, diseno, revisa, espera, esperaHoja, hasta, pon } = marco;
  await conLaCopia(
    marco,
    `copia.soloVer.indice.find(una => una.papel === '${PAPEL}').fuentes = ${JSON.stringify(FUENTES)}`,
  );
  await abrirSeccion(marco, 'visor-rubros');
  await clicEn('[data-rubro="500"] > button');
  const ofrece = async () => JSON.stringify((await papelDelRubro(marco, PAPEL)).botones);
  const antes = await ofrece();
  dice(antes === '["Abrir"]', `antes de abrir su copia, sin «Revisar»: ${antes}`);
  pon(deLasCopias, { pedidos: [] });
  await picarPapel(marco, PAPEL, 'Abrir', true);
  await hasta(`document.querySelector('#papeles .pedido-chip')`);
  deLasCopias.pedidos = deLasCopias.pedidos.map(uno => ({ ...uno, estado: 'listo' }));
  await js('varemo.pedidosVista().then(ponerPedidos)');
  await picarPapel(marco, PAPEL, 'Abrir la copia');
  await clicEn('#copia-papel-abrir');
  await hasta(`document.querySelector('#copia-papel').hidden`);
  const abierta = await ofrece();
  dice(
    abierta === '["Abrir la copia","Revisar"]',
    `ya abierta su copia, «Revisar», a distancia: ${abierta}`,
  );
  await diseno('un papel para aprobar a distancia');
  await foto('distancia-papel');

  await picarPapel(marco, PAPEL, 'Revisar');
  await esperaHoja('aprobar');
  const titulo = (await lee('#aprobar-titulo'))?.texto;
  dice(
    titulo === `Revisar “${PAPEL}” a distancia` &&
      !(await lee('#aprobar-quien'))?.seVe &&
      (await lee('#aprobar-boton'))?.texto === 'Aprobar a distancia' &&
      (await lee('#aprobar-ayuda-distancia'))?.texto.startsWith(
        'Lo aplica la compu que la lleva, como si ahí se hubiera aprobado: queda con tu nombre',
      ),
    `su hoja: sin «quién» (lo dice su cuenta) y lo que pasa con su nota (${titulo})`,
  );
  await clicEn('#aprobar-fuentes .sub-boton');
  const fuentes = () =>
    js(() =>
      [...document.querySelectorAll('#aprobar-fuentes-filas .fuente-aprobar')].map(una => ({
        texto: una.textContent!,
        botones: [...una.querySelectorAll('button')].map(uno => uno.textContent!),
        abierta: una.querySelector('.fuente-abierta') !== null,
      })),
    );
  const [conLiga, sinLiga, ...otras] = await fuentes();
  const botones = JSON.stringify([conLiga?.botones, sinLiga?.botones]);
  dice(
    botones === '[["Abrir"],[]]' &&
      otras.length === 0 &&
      sinLiga?.texto.includes('renglón 12') &&
      !conLiga?.abierta,
    `a distancia, “Sus fuentes”: con liga, “Abrir”; sin liga, su nombre y su lugar, sin botón (${botones})`,
  );
  await diseno('sus fuentes, a distancia');
  await foto('ag-revisar-distancia');
  await clicEn('#aprobar-fuentes-filas button');
  dice(
    await hasta(`document.querySelector('#aprobar-fuentes-filas .fuente-abierta')`),
    'la fuente abierta queda con su palomita',
  );
  await clicEn('#aprobar-fuentes .sub-boton');
  const cambio = marco.crearDice('arreglos4d');
  const juntos = await elPie(marco);
  cambio(
    juntos.botones === 'Pedir un cambio,Aprobar a distancia',
    `«Revisar “${PAPEL}” a distancia» trae “Pedir un cambio” junto a “Aprobar a distancia” (${JSON.stringify(juntos)})`,
  );
  await revisa('aprobar a distancia');
  await foto('distancia-aprobar');

  await clicEn('#aprobar-cambio');
  const pregunta = await elPie(marco);
  cambio(
    pregunta.botones === 'Cancelar,Mandar el cambio' &&
      pregunta.vacia.startsWith('Qué hay que cambiar') &&
      /le llega al encargado/i.test(pregunta.mensaje),
    `“Pedir un cambio” pregunta qué cambiar, con “Cancelar” y “Mandar el cambio” (${JSON.stringify(pregunta)})`,
  );
  await js(() => {
    const nota = document.querySelector<HTMLTextAreaElement>('#aprobar-nota')!;
    nota.value = 'Falta la conciliación de diciembre';
  });
  await foto('distancia-cambio');
  await clicEn('#aprobar-cancelar');
  // Recién abierta, la hoja no toma un clic que ya venía en camino.
  await espera(800);
  await clicEn('#aprobar-boton');
  await hasta(`document.querySelector('#aprobar-mensaje').textContent`);
  const aprisa = (await lee('#aprobar-mensaje'))?.texto ?? '';
  dice(
    aprisa.includes(`Tuviste tu copia de “${PAPEL}” abierta unos 2 minutos`) &&
      (await lee('#aprobar-boton'))?.texto === 'Sí, ya las revisé: aprobar',
    `el aprobado rápido, con el tiempo que tuvo abierta su copia: ${aprisa}`,
  );
  const antesDeAprobar = await elPie(marco);
  cambio(
    antesDeAprobar.botones === 'Cancelar,Sí, ya las revisé: aprobar',
    `la pregunta de antes de aprobar trae su “Cancelar” (${JSON.stringify(antesDeAprobar)})`,
  );
  await foto('distancia-aprobar-rapido');
  await clicEn('#aprobar-cancelar');
  const otraVez = await elPie(marco);
  cambio(
    otraVez.botones === 'Pedir un cambio,Aprobar a distancia' && !otraVez.mensaje,
    `“Cancelar” la quita y regresa “Aprobar a distancia” (${JSON.stringify(otraVez)})`,
  );
  // Desde que salió la pregunta tampoco.
  await espera(800);
  await clicEn('#aprobar-boton');
  await hasta(`document.querySelector('#aprobar-mensaje').textContent`);
  deLasDecisiones.mandadas.length = 0;
  await espera(800);
  await clicEn('#aprobar-boton');
  await hasta(`document.querySelector('#aprobar-sigue').checkVisibility()`);
  await elQueSigue(marco);
  await clicEn('#aprobar-cerrar');
  const [mandada] = deLasDecisiones.mandadas;
  dice(
    mandada?.tipo === 'aprobar' && mandada.nota === 'Falta la conciliación de diciembre',
    `la aprobación sale con su nota (${JSON.stringify(mandada)})`,
  );
  const { texto } = await papelDelRubro(marco, PAPEL);
  dice(texto.includes(POR_APLICAR), `ya mandado: el papel dice «${POR_APLICAR}» (${texto})`);
  await foto('distancia-por-aplicar');
  await seAplico(marco);
}

/** El que sigue se pide, llega y se revisa, sin salir de la hoja. */
async function elQueSigue(marco: Marco): Promise<void> {
  const { clicEn, revisa, foto, js, hasta, lee } = marco;
  const sigue = marco.crearDice('ah');
  const ofrece = async () => {
    const { texto = '', botones = [] } = (await lee('#aprobar-sigue')) ?? {};
    return { texto, botones: botones.map(([dice]) => dice).join(', ') };
  };
  const titulo = async () => (await lee('#aprobar-titulo'))?.texto ?? '';
  const pedir = await ofrece();
  sigue(
    (await titulo()).startsWith('Aprobaste “') &&
      /Sigue “.+”/.test(pedir.texto) &&
      pedir.botones === 'Cerrar, Pedir el siguiente',
    `ya aprobado a distancia, si no ha llegado: “Pedir el siguiente”, con su nombre (${pedir.texto})`,
  );
  await foto('ah-pedir-siguiente');
  await clicEn('#aprobar-siguiente');
  await hasta(`document.querySelector('#aprobar-siguiente').hidden`);
  const pedido = await ofrece();
  sigue(
    pedido.texto.includes('Ya lo pediste: llega') && pedido.botones === 'Cerrar',
    `“Pedir el siguiente” pide de una vez, sin volver a preguntar, y la hoja se queda diciendo cuándo llega (${pedido.texto})`,
  );
  await revisa('“Pedir el siguiente”, ya pedido');
  await foto('ah-pedir-siguiente-pedido');
  // Llega mientras la hoja sigue abierta.
  deLasCopias.pedidos = deLasCopias.pedidos.map(uno => ({ ...uno, estado: 'listo' }));
  await js('varemo.pedidosVista().then(ponerPedidos)');
  const llego = await ofrece();
  sigue(
    llego.botones === 'Cerrar, Revisar el siguiente',
    `si su copia ya llegó: “Revisar el siguiente” (${llego.botones})`,
  );
  await foto('ah-revisar-siguiente-distancia');
  await clicEn('#aprobar-siguiente');
  await hasta(`document.querySelector('#aprobar-cuerpo').checkVisibility()`);
  const boton = await lee('#aprobar-boton');
  sigue(
    (await titulo()).endsWith('a distancia') && boton?.texto === 'Aprobar a distancia',
    `y abre su hoja, a distancia (${await titulo()})`,
  );

  await clicEn('#aprobar-cambio');
  await clicEn('#aprobar-nota');
  await marco.app.ventana.escribir(FALTA);
  await marco.espera(800);
  await clicEn('#aprobar-boton');
  await hasta(`document.querySelector('#aprobar-boton').hidden`);
  const ultima = deLasDecisiones.mandadas.at(-1);
  const { mensaje, botones } = await elPie(marco);
  marco.crearDice('arreglos4d')(
    ultima?.tipo === 'cambio_papel' &&
      ultima.nota === FALTA &&
      mensaje.includes('no se aprueba') &&
      /^(Pedir|Revisar) el siguiente$/.test(botones),
    `“Mandar el cambio” lo manda a distancia, sin aprobar, y ofrece el que sigue (${JSON.stringify(ultima)}; ${mensaje}; ${botones})`,
  );
  await foto('ah-pedido-el-cambio');
}

/** Lo que la otra compu no aplicó se sabe sin salir de la copia. */
async function seAplico(marco: Marco): Promise<void> {
  const { js, dice, foto } = marco;
  const antes = deLasDecisiones.decisiones;
  const suyas = antes?.decisiones ?? [];
  const esperan = suyas.filter(una => una.tipo === 'aprobar' && una.estado === 'por_aplicar');
  const por_que = 'No se aplicó: cambió. El papel se volvió a hacer después de que lo viste.';
  const resultado = { estado: 'no_aplicada', clase: 'cambio', por_que } as const;
  deLasDecisiones.decisiones = {
    decisiones: suyas.map(una =>
      esperan.includes(una) ? { ...una, estado: 'no_aplicada', resultado } : una,
    ),
  };
  const repinto = await js('vueltaDeLasDecisiones()');
  const { texto } = await papelDelRubro(marco, PAPEL);
  dice(
    esperan.length > 0 &&
      repinto === true &&
      !texto.includes(POR_APLICAR) &&
      texto.includes('A distancia: no se aplicó: cambió'),
    `dentro de la copia, lo que la otra compu no aplicó se pone al día solo: ya no dice «por aplicar» (${JSON.stringify([esperan.length, repinto, texto.slice(0, 160)])})`,
  );
  await foto('fixapp14-distancia-al-dia');
  deLasDecisiones.decisiones = antes;
  await js('refrescarDecisiones(true)');
}

/** Lo que se insistió sin fundamento lo platica y lo decide el socio, en su compu. */
async function suPlatica(marco: Marco): Promise<void> {
  const { dice, lee, clicEn, foto, revisa, esperaHoja, js, hasta } = marco;
  await abrirSeccion(marco, 'lista-sostenido');
  await js(() => document.querySelector('#sostenido-espera')!.scrollIntoView({ block: 'start' }));
  const botones = (await lee('#sostenido-espera'))?.botones.map(([texto]) => texto);
  dice(
    botones?.includes('Platicarlo'),
    `«Espera al socio» en la copia: a la socia que firma, «Platicarlo», a distancia (${botones})`,
  );
  yaSePlatico(marco, []);
  await picaEn(marco, '#sostenido-espera', 'Platicarlo');
  await esperaHoja('aclaracion');
  await clicEn('#aclaracion-texto');
  await marco.app.ventana.escribir(
    'El convenio lo firmó su consejo, y ya pagaron las dos primeras parcialidades.',
  );
  await marco.app.ventana.tecla('Enter');
  const caja = await propone(
    marco,
    'concluir_correccion',
    {
      resultado: 'autoriza',
      texto: 'Se quita la estimación de los clientes con convenio.',
      argumento: 'Hay convenio firmado y ya pagaron dos parcialidades.',
    },
    'Con el convenio firmado y dos pagos cobrados, la NIF C-16 deja medirlos aparte. Falta ver los dos depósitos en el estado de cuenta.',
  );
  const pie = (await lee('#aclaracion-pie'))?.texto;
  dice(
    caja.titulo === 'Decidir como socio, a distancia' &&
      pie?.includes('tu cuenta de Claude') &&
      caja.botones.some(([texto]) => texto === 'Lo autorizo'),
    `la plática del socio, en su compu y con su cuenta (${caja.titulo}: ${pie})`,
  );
  await revisa('la plática del socio a distancia');
  await foto('distancia-platica');
  deLasDecisiones.mandadas.length = 0;
  await clicEn('#platica-razon');
  await marco.app.ventana.escribir('Ya hay convenio y pagos: no cambia la conclusión.');
  await clicEn('#platica-si');
  await hasta(`document.querySelector('#aclaracion').hidden`);
  const tipos = JSON.stringify(deLasDecisiones.mandadas.map(({ tipo }) => tipo));
  dice(
    tipos === '["autorizar"]',
    `al confirmarla, viaja como decisión (autorizar), con lo que concluyó su plática (${tipos})`,
  );
}

async function sinNube(marco: Marco): Promise<void> {
  const { js, dice, lee, clicEn, foto, diseno, hasta, pon } = marco;
  const [primera, ...demas] = ejemplo(Date.now()).decisiones;
  const porMandar: Decision = {
    ...primera!,
    id: 'e'.repeat(32),
    estado: 'por_mandar',
    titulo: '“Así” en P1: ¿Se manda otra vez la confirmación al proveedor que no contestó?',
  };
  pon(deLasDecisiones, { decisiones: { decisiones: [porMandar, ...demas], sin_red: true } });
  const estado = { sinNube: true, desde: Date.now() - 12 * MINUTO };
  pon(deLaNube, { conexionFoto: { estado, decisiones: 1 } });
  pon(deLasCopias, { como: 'sin_red_guardado' });
  await volverAlDespacho(marco);
  await js('varemo.red().then(red => probarRed(red, true))');
  const pastilla = (await lee('#aviso-red'))?.texto;
  const espera = await js(() =>
    [...document.querySelectorAll('#red-espera > li')].map(uno => uno.textContent!),
  );
  dice(
    pastilla?.includes('Sin conexión con Varemo') &&
      espera.some(una => una.includes('una decisión espera en tu compu')),
    `la nube caída: lo dice arriba, y su hoja dice lo que espera, con lo decidido a distancia (${espera.join(' | ')})`,
  );
  await diseno('la nube caída');
  await foto('distancia-nube-caida');
  await clicEn('#red-listo');
  // Cerrada no se pinta.
  await abrirSeccion(marco, 'despacho-decisiones');
  await hasta(`document.querySelector('#decisiones-filas').textContent.includes('Por mandar')`);
  const filas = await decididas(marco, '#decisiones-filas');
  const suya = filas.find(una => una.texto.includes('Por mandar'));
  dice(
    suya?.texto.includes('sale sola'),
    `en la lista, «Por mandar»: sale sola, con la misma identidad, cuando vuelva (${suya?.texto})`,
  );
  await foto('distancia-por-mandar');
  await js('probarRed(null)');
}

async function suRastro(marco: Marco, deLasPastillas: number): Promise<void> {
  const { js, dice, crearDice, foto, aire, panel } = marco;
  await js('salirDelDespacho()');
  const ahora = Date.now();
  await panel({ aDistancia: rastroParaElVisor(ejemploRastro(ahora), ahora) });
  await abrirSeccion(marco, 'lista-distancia');
  const filas = (await decididas(marco, '#lista-distancia')).map(({ texto }) => texto);
  dice(
    filas.length === 2 &&
      filas[0]!.includes(`${SOCIA} aprobó “Revisión de bancos” a distancia`) &&
      filas[0]!.includes('hace 5 min') &&
      filas[1]!.includes('No se aplicó: cambió'),
    `en la compu que la lleva, «Del socio, a distancia»: ${filas.join(' | ') || 'no salió'}`,
  );
  const nota = (await marco.lee('#distancia-nota'))?.texto ?? '';
  crearDice('y')(
    nota.includes('como si aquí se hubiera decidido') && !nota.includes('programa'),
    `y dice que aquí se aplicó (${nota})`,
  );
  const delTexto = await aireDelTitulo(marco, '#distancia-nota');
  crearDice('y')(
    Math.abs(delTexto - deLasPastillas) <= 1.5,
    `bajo un título queda el mismo aire con pastillas que con texto (${deLasPastillas.toFixed(1)} y ${delTexto.toFixed(1)} px)`,
  );
  await aire('del socio a distancia');
  await foto('distancia-compu');
}

export const aDistancia = recorrido(
  { nombre: 'a-distancia', etiqueta: 'distancia' },
  async marco => {
    const { parte, pon } = marco;
    pon(deLasDecisiones, { decisiones: null });
    let aire = 0;
    await parte('su lista', async () => {
      aire = await suLista(marco);
    });
    await parte('«Así»', () => susAsi(marco));
    await parte('«Platicarlo»', () => platicarlo(marco));
    await parte('un papel', () => unPapel(marco));
    await parte('su plática', () => suPlatica(marco));
    await parte('sin la nube', () => sinNube(marco));
    await parte('su rastro', () => suRastro(marco, aire));
  },
);
