// «Del despacho»: mientras se traen sus auditorías, la lista, la copia de una para revisarla, quince juntas, y lo que
// dice cuando no se pueden ver.

import {
  abrirSeccion,
  abrirSuCopia,
  entrarAlDespacho,
  papelDelRubro,
  picarPapel,
  volverAlDespacho,
} from '../../../photo/copias_del_despacho.ts';
import { despachoGrande } from '../../../photo/ejemplo_despacho.ts';
import { DEL_DESPACHO } from '../../../photo/ejemplos.ts';
import { pantalla, revisada } from '../../../photo/escena.ts';
import { enLasDos, type Marco, recorrido, type Sufijo } from '../../../photo/marco.ts';
import { foto as deLaNube } from '../../cimientos/nube/principal/ejemplo.ts';
import { comoTrabajo } from '../../cimientos/nucleo/principal/estado.ts';
import { foto as delDisco } from '../../compu/disco/principal/ejemplo.ts';
import type { CopiesTable, CopyListing, QuienMiraLaTabla } from './comun/registros.ts';
import { paraTabla } from './comun/tabla.ts';
import { foto as deLasCopias } from './principal/ejemplo.ts';

const UNA = 'Ana Solís';
const OTRA = 'Julián Ortega';
const APAGADA = '#solo-ver-apagada';

/** La primera vez tarda: lo dice con su círculo y, pasados unos segundos, por qué y cuánto lleva. */
async function trayendo(marco: Marco): Promise<void> {
  const { js, foto, hasta, lee } = marco;
  const dice = marco.crearDice('unirse14');
  const quietos = () => js<string[]>('EsperaViva.quietos()');
  // El reloj es de la escena: nadie espera cinco segundos a que algo tarde.
  await js(() => {
    const { setTimeout: deVerdad } = window;
    const yaTardo = new Promise<void>(listo => Object.assign(window, { tardar: listo }));
    window.setTimeout = ((f: () => void, ms: number) =>
      ms === 5000 ? void yaTardo.then(f) : deVerdad(f, ms)) as typeof setTimeout;
    window.pintarDespacho(null);
    window.setTimeout = deVerdad;
  });
  await hasta(`document.querySelector('#despacho-cargando [data-espera]')`);
  const trae = await lee('#despacho-cargando');
  dice(
    trae?.seVe &&
      trae.texto === 'Trayendo las auditorías del despacho…' &&
      (await quietos()).length === 0,
    `mientras se traen, lo dice con su círculo que gira (${trae?.texto})`,
  );
  await revisada(marco, 'unirse14-todas-trayendo', 'Todas las auditorías, trayéndolas');
  await js(() => {
    const ahora = Date.now;
    Date.now = () => ahora() + 6000;
    (window as unknown as { tardar(): void }).tardar();
  });
  const cuenta = `document.querySelector('#despacho-cargando .nota')?.dataset.esperaLleva`;
  await hasta(cuenta);
  const [lleva, tarda] = [await js<string>(cuenta), await lee('#despacho-tarda')];
  dice(
    /^lleva \d+ s$/.test(lleva) &&
      tarda?.texto ===
        'Varemo baja de la nube de tu despacho la copia de cada auditoría: la primera vez tarda más.',
    `si tarda, por qué y cuánto lleva (${lleva}: ${tarda?.texto})`,
  );
  await foto('unirse14-todas-tarda');

  await js('abrirDespacho().then(() => null)');
  const otraVez = await js(() => {
    window.salirDelDespacho();
    void window.abrirDespacho();
    const tabla = document.getElementById('despacho-tabla')!;
    return {
      filas: tabla.querySelectorAll('.fila-despacho').length,
      cargando: document.getElementById('despacho-cargando') !== null,
      trae: tabla.ariaBusy === 'true',
    };
  });
  dice(
    otraVez.filas > 0 && !otraVez.cargando && otraVez.trae,
    `la segunda vez sale al momento con las últimas, mientras trae las nuevas (${JSON.stringify(otraVez)})`,
  );
  await hasta(`!document.getElementById('despacho-tabla').ariaBusy`);
}

/** Una fila por auditoría, con quién la lleva, desde cuándo está al día y lo que espera. */
async function laLista(marco: Marco): Promise<void> {
  const { js, dice, lee, foto, revisa } = marco;
  await js('revisarDelDespacho().then(() => null)');
  const entrada = await lee('#del-despacho-lateral');
  dice(
    entrada?.seVe && entrada.botones[0]?.[0].startsWith('Todas las auditorías'),
    'en el panel, «Del despacho» (lo ven el socio y el titular)',
  );
  await entrarAlDespacho(marco);
  const hay = await js(() => {
    const textos = (raiz: ParentNode, cual: string) =>
      [...raiz.querySelectorAll<HTMLElement>(cual)].map(uno => uno.textContent!);
    const seVe = (id: string) => document.getElementById(id)?.checkVisibility() === true;
    return {
      titulo: textos(document, '#visor-titulo, #visor-sub').sort().join(),
      filas: [...document.querySelectorAll('.fila-despacho')].map(fila => ({
        titulo: fila.querySelector('.despacho-titulo')!.textContent!,
        texto: (fila as HTMLElement).textContent!,
        chips: textos(fila, '.chip'),
        ancho: Math.round(
          (100 * fila.querySelector('.despacho-detalle')!.getBoundingClientRect().width) /
            fila.getBoundingClientRect().width,
        ),
      })),
      sin: textos(document, '#despacho-sin > li'),
      sinTitulo: textos(document, '#despacho-sin-titulo').join(),
      deAqui: ['chat', 'trabajo-lateral'].filter(seVe),
      actual: textos(document, '.actual').length,
      esActual: document.querySelector('#del-despacho')!.matches('.actual'),
    };
  });
  const [una, otra] = ['Empresa Prueba', 'Servicios Modelo'].map(cual =>
    hay.filas.find(({ titulo }) => titulo.startsWith(cual)),
  );
  dice(
    hay.titulo === 'Del despacho,Todas las auditorías' &&
      hay.filas.length === 2 &&
      hay.deAqui.length === 0 &&
      hay.esActual &&
      hay.actual === 1,
    `«Todas las auditorías»: una fila por auditoría, sin chat ni la carpeta de esta compu (${hay.filas.map(({ titulo }) => titulo).join('; ')})`,
  );
  dice(
    una?.texto.includes(`La llevan la compu de ${UNA} y la de ${OTRA}`) &&
      /Al día hace \d+ min/.test(una.texto) &&
      una.chips.includes('Su compu, prendida'),
    `la que llevan dos compus va en una fila, con las dos y desde cuándo está al día (${una?.texto})`,
  );
  dice(
    otra?.chips.includes('Su compu, apagada') &&
      otra.texto.includes('Al día hace 2 h') &&
      ['terminado', 'para revisar'].every(que => otra.chips.some(chip => chip.includes(que))),
    `la de una compu apagada lo dice, con su avance y lo que te espera en pastillas (${otra?.chips.join(', ')})`,
  );
  dice(
    hay.sin.length === 1 &&
      hay.sin[0]!.includes('Comercial Muestra') &&
      hay.sin[0]!.includes('versión de antes'),
    `la de una compu con la app de antes: «su compu tiene una versión de antes» (${hay.sin.join()})`,
  );
  dice(
    hay.sinTitulo === 'Sin copia en la nube · 1',
    `las que la nube no tiene van bajo «Sin copia en la nube», sin “todavía” (${hay.sinTitulo})`,
  );
  const anchos = hay.filas.map(({ ancho }) => ancho);
  dice(
    anchos.length > 0 && anchos.every(ancho => ancho >= 60),
    `el texto de cada fila («La llevan…») va a lo ancho, no en una columna (${anchos} % de la fila)`,
  );
  const vencida = 'Lo que se le pide al cliente · 8 de noviembre, hace 11 días';
  const tabla = await js<CopiesTable>('varemo.vistasAlDia()');
  const alDia = await js(
    (suya, proxima) => {
      const fila = suya.filas.find(una => una.proxima && !una.error);
      if (!fila) return ['ninguna trae fecha'];
      const renglon = document.querySelector(`.fila-despacho[data-clave="${fila.clave}"]`)!;
      const leer = () => renglon.querySelector('.despacho-proxima')!.textContent!;
      const antes = leer();
      window.pintarTiempoDespacho({ filas: [{ ...fila, proxima, proximaVencida: true }] });
      const cambiada = leer();
      window.pintarTiempoDespacho(suya);
      return [antes, cambiada, leer(), String(renglon.isConnected)];
    },
    tabla,
    vencida,
  );
  dice(
    alDia[1] === `Ya venció: ${vencida}` && alDia[2] === alDia[0] && alDia[3] === 'true',
    `lo que venció se pone al día cada minuto, sin rehacer las filas (${JSON.stringify(alDia)})`,
  );
  const como = await js(() => {
    const [suyo, tabla] = ['#despacho-como', '#despacho-tabla'].map(
      cual => document.querySelector(cual)!,
    );
    return suyo!.checkVisibility() && tabla!.lastElementChild === suyo;
  });
  marco.crearDice('v')(como, '«¿Cómo funciona?» va al final de su tarjeta, no suelto en el cielo');
  const flechas = await js(() =>
    [...document.querySelectorAll('button.fila-despacho')].map(fila => {
      const { content, maskImage, width } = getComputedStyle(fila, '::after');
      const pastilla = fila.querySelector('.despacho-estado')!.getBoundingClientRect();
      const libre = Math.round(fila.getBoundingClientRect().right - pastilla.right);
      return (
        content !== 'none' &&
        maskImage !== 'none' &&
        Math.round(Number.parseFloat(width)) === 16 &&
        libre >= 40
      );
    }),
  );
  dice(
    flechas.length > 0 && flechas.every(Boolean),
    `cada fila con su flecha, aparte de su pastilla (${flechas})`,
  );
  await revisa('Todas las auditorías');
  await foto('despacho-todas');
  await marco.clicEn('#despacho-como summary');
  await revisa('Todas las auditorías, con su “¿Cómo funciona?” abierto');
  await foto('v-despacho-como-abierto');
  await marco.clicEn('#despacho-como summary');
}

async function soloVer(marco: Marco): Promise<void> {
  const { js, dice, lee, foto, revisa } = marco;
  await abrirSuCopia(marco, 'Servicios Modelo');
  const hay = await js(() => {
    const seVen = (cual: string) =>
      [...document.querySelectorAll<HTMLElement>(cual)].filter(uno => uno.checkVisibility());
    const ACCIONES = ':is(.boton-acento, .boton-principal, .boton-vidrio):not(.ver, .a-distancia)';
    return {
      acciones: seVen(`#visor ${ACCIONES}, #visor form:not(.con-distancia)`).map(uno =>
        uno.textContent!.trim().slice(0, 40),
      ),
      asistente: seVen('#ver-asistente, #chat').length,
      notas: seVen('#lista-notas').length,
      abiertas: seVen('#visor .plegable-boton[aria-expanded="true"]').length,
    };
  });
  const linea = (await lee('#solo-ver-texto'))?.texto;
  const letrero = (await lee('#solo-ver-titulo'))?.texto;
  const deAntes = await js<boolean>('/s[oó]lo ver|copia para ver/i.test(document.body.innerText)');
  marco.crearDice('w')(
    letrero === 'Copia para revisar' && !deAntes,
    `se llama “${letrero}” en todas partes, no “sólo ver”`,
  );
  dice(
    (await lee('#visor-titulo'))?.texto === 'Servicios Modelo' &&
      (await lee('#letrero-solo-ver'))?.seVe &&
      linea === `La lleva la compu de ${OTRA} · al día hace 2 h`,
    `el visor «sólo ver», con su letrero: ${linea}`,
  );
  const apagada = await lee(APAGADA);
  const cabe = await js(cual => {
    const [letrero, aviso] = ['#letrero-solo-ver', cual].map(
      uno => document.querySelector(uno)!.getBoundingClientRect().right,
    );
    return aviso! <= letrero! + 1;
  }, APAGADA);
  dice(
    apagada?.seVe &&
      cabe &&
      apagada.texto ===
        `La compu de ${OTRA} está apagada: lo que pidas o decidas le llega cuando se prenda.`,
    `su letrero dice que la compu que la lleva está apagada (${apagada?.texto})`,
  );
  dice(
    hay.acciones.length === 0 && hay.asistente === 0,
    `nada que cambie la auditoría desde aquí, salvo lo que decide el socio a distancia: ni el chat ni otro botón que pida o decida (${hay.acciones.join(' | ') || 'ninguno'})`,
  );
  dice(
    (await lee('#tarjeta-ahora'))?.texto.includes('Su compu está apagada') &&
      hay.notas === 1 &&
      hay.abiertas === 0,
    `en «Ahora», si su compu está prendida; sus notas, y todo arranca cerrado (${hay.abiertas} abiertas)`,
  );
  await revisa('el visor sólo ver');
  await foto('despacho-solo-ver');
}

/** Si en dos días ninguna compu contesta, se vuelve a pedir. */
async function sinRespuesta(marco: Marco, papel: string): Promise<void> {
  const { js, hasta, revisa, foto } = marco;
  const dice = marco.crearDice('v');
  deLasCopias.pedidos = deLasCopias.pedidos.map(uno => ({
    ...uno,
    t: Date.now() - 49 * 3_600_000,
  }));
  await js('varemo.pedidosVista().then(ponerPedidos)');
  await hasta(`!document.querySelector('#papeles .pedido-chip')`);
  const viejo = await papelDelRubro(marco, papel);
  const dicho = `Lo pediste hace más de dos días y la compu de ${OTRA} no ha contestado.`;
  dice(
    viejo.botones.join() === 'Volver a pedir' && viejo.texto.includes(dicho),
    `pasados dos días sin respuesta, “Volver a pedir” y por qué (${viejo.texto})`,
  );
  await revisa('“Volver a pedir”, en la copia');
  await foto('v-volver-a-pedir');
  await picarPapel(marco, papel, 'Volver a pedir', true);
  await hasta(`document.querySelector('#papeles .pedido-chip')`);
  dice(
    deLasCopias.pedidos.length === 1 && Date.now() - (deLasCopias.pedidos[0]?.t ?? 0) < 60_000,
    `pedirlo otra vez toma el lugar del de antes (${deLasCopias.pedidos.length})`,
  );
}

/** Se le pide a su compu, que está apagada; y cuando llega, se abre de sólo lectura. */
async function unPapel(marco: Marco): Promise<void> {
  const { js, dice, lee, clicEn, foto, hasta, pon, diseno, aire } = marco;
  const BANCOS = 'Revisión de bancos';
  await abrirSeccion(marco, 'visor-rubros');
  await clicEn('[data-rubro="500"] > button');
  const ofrecen = [BANCOS, 'Arqueo de caja'].map(
    async cual => (await papelDelRubro(marco, cual)).botones,
  );
  const botones = JSON.stringify(await Promise.all(ofrecen));
  dice(
    botones === '[["Abrir"],["Leer"]]',
    `el papel terminado, sólo con «Abrir» (se pide); el que es una nota, «Leer» (viene en la copia): ${botones}`,
  );
  pon(deLasCopias, { pedidos: [] });
  const suyo = `#papeles .papel:nth-child(${await js(
    cual =>
      [...document.querySelectorAll('#papeles .papel')].findIndex(
        uno => uno.querySelector('.nombre-papel')?.textContent === cual,
      ) + 1,
    BANCOS,
  )})`;
  await clicEn(`${suyo} .papel-derecha button`);
  const pide = await lee(`${suyo} .pregunta-quita`);
  dice(
    pide?.texto.startsWith('¿Pedir una copia de este papel?') &&
      JSON.stringify(pide.botones) === '[["Cancelar",""],["Pedirla","principal"]]',
    `«Abrir» pregunta antes de pedirlo (${pide?.texto})`,
  );
  await foto('v-solo-ver-pedirla');
  await clicEn(`${suyo} .pregunta-quita .boton-acento`);
  const dicho = `Pedido; llega cuando se prenda la compu de ${OTRA}`;
  await hasta(`document.querySelector('#papeles .pedido-chip')`);
  const pedido = await papelDelRubro(marco, BANCOS);
  dice(
    pedido.texto.includes(dicho) && pedido.azules === 1 && pedido.botones.length === 0,
    `con su compu apagada: «${dicho}» (${pedido.botones})`,
  );
  await diseno('un papel pedido');
  await foto('despacho-pedido');

  await sinRespuesta(marco, BANCOS);
  deLasCopias.pedidos = deLasCopias.pedidos.map(uno => ({ ...uno, estado: 'listo' }));
  await js('varemo.pedidosVista().then(ponerPedidos)');
  const llego = (await papelDelRubro(marco, BANCOS)).botones.join();
  await picarPapel(marco, BANCOS, 'Abrir la copia');
  const hoja = await lee('#copia-papel');
  const texto = hoja?.texto ?? '';
  dice(
    llego === 'Abrir la copia' &&
      hoja?.seVe &&
      texto.includes(BANCOS) &&
      !/AGENTE|\.xlsx/.test(texto) &&
      texto.includes('Es una copia para revisar; lo que cambies aquí no regresa a la auditoría') &&
      texto.includes('se borra al cerrar Varemo o a las 24 horas') &&
      (await lee('#copia-papel .hoja-pie'))?.botones.map(([rotulo]) => rotulo).join() ===
        'Cancelar,Abrir',
    `al llegar, «Abrir la copia» enseña su letrero antes de abrirla (de sólo lectura; se borra al cerrar Varemo) (${llego}: ${texto})`,
  );
  await aire('la copia de un papel');
  await foto('despacho-papel-letrero');
  await clicEn('#copia-papel-abrir');
  dice(
    await hasta(`document.querySelector('#copia-papel').hidden`),
    '«Abrir» la abre y cierra su hoja',
  );
}

async function unaNota(marco: Marco): Promise<void> {
  const { js, dice, lee, clicEn, foto, hasta } = marco;
  await abrirSeccion(marco, 'lista-notas');
  await clicEn('.notas-del-asistente > button');
  await js(() => {
    const filas = [...document.querySelectorAll('#cuerpo-notas .fila-papel')];
    filas
      .find(una => una.querySelector('.nombre-papel')?.textContent === 'Estado de la auditoría')
      ?.querySelector('button')
      ?.click();
  });
  await hasta(`!document.querySelector('#nota').hidden`);
  const nota = (await lee('#nota-cuerpo'))?.texto;
  dice(
    nota?.includes('faltan dos respuestas de proveedores') &&
      (await lee('#nota-donde'))?.texto === 'Del despacho · una copia para revisar',
    `una nota de la copia se lee aquí mismo, sin pedirla, y dice que es de una copia (${nota?.slice(0, 120)})`,
  );
  await foto('despacho-nota');
  await clicEn('#nota-cerrar');
}

async function deDosCompus(marco: Marco): Promise<void> {
  const { js, dice, lee, clicEn, foto, hasta, diseno } = marco;
  await clicEn('#solo-ver-volver');
  await hasta(`!document.querySelector('#despacho-tabla').ariaBusy`);
  await abrirSuCopia(marco, 'Empresa Prueba');
  const botones = await js(() =>
    [...document.querySelectorAll('#solo-ver-compus button')].map(uno => [
      uno.textContent,
      uno.ariaChecked,
    ]),
  );
  const linea = (await lee('#solo-ver-texto'))?.texto ?? '';
  dice(
    JSON.stringify(botones) ===
      JSON.stringify([
        [`La de ${UNA}`, 'true'],
        [`La de ${OTRA}`, 'false'],
      ]) && new RegExp(`^La lleva la compu de ${UNA} · al día hace \\d+ min$`).test(linea),
    `la que llevan dos compus: la copia de cada una, en pestañas (${JSON.stringify(botones)}: ${linea})`,
  );
  dice(
    (await lee(APAGADA))?.seVe === false,
    'con la compu prendida, el letrero no dice nada de que esté apagada',
  );
  await diseno('la copia de cada compu');
  await foto('despacho-dos-compus');
  await clicEn('#solo-ver-compus button[aria-checked="false"]');
  dice(
    await hasta(
      `document.querySelector('#solo-ver-texto').textContent.startsWith('La lleva la compu de ${OTRA}')`,
    ),
    'y se cambia a la de la otra compu',
  );
}

/** La que vive en esta compu no es una copia: se abre ella. */
async function laDeAqui(marco: Marco): Promise<void> {
  const { js, lee, clicEn, hasta, revisa, foto, pon } = marco;
  const dice = marco.crearDice('z');
  pon(deLasCopias, { mia: DEL_DESPACHO[0]!.trabajo });
  await volverAlDespacho(marco);
  const FILA = '#despacho-tabla .fila-despacho:has(.despacho-estado .azul)';
  const fila = (await lee(FILA))?.texto ?? '';
  dice(
    /La llevan? esta compu/.test(fila) &&
      fila.includes('En esta compu') &&
      !fila.split('La lle')[0]!.includes('Su compu'),
    `una auditoría de esta compu lo dice, y no como copia (${fila.slice(0, 90)})`,
  );
  await revisa('Todas las auditorías, con la de esta compu');
  await foto('z-todas-la-mia');
  await clicEn(FILA);
  await hasta(`!document.body.matches('.en-despacho')`);
  const [enDespacho, soloVer] = await js(() =>
    ['en-despacho', 'solo-ver'].map(una => document.body.classList.contains(una)),
  );
  dice(
    !enDespacho && !soloVer && !(await lee('#letrero-solo-ver'))?.seVe,
    `picarla abre la de verdad, no una “Copia para revisar” (${(await lee('#visor-sub'))?.texto})`,
  );
  pon(deLasCopias, { mia: null });
}

async function sinVerlas(marco: Marco): Promise<void> {
  const { js, dice, lee, foto, pon } = marco;
  pon(deLasCopias, { como: 'sin_red_guardado' });
  await volverAlDespacho(marco);
  const nota = (await lee('#despacho-nota'))?.texto;
  const filas = await js(() =>
    [...document.querySelectorAll('.fila-despacho')].map(una => una.textContent!),
  );
  dice(
    nota?.includes('La nube no contesta') &&
      filas.length > 0 &&
      filas.every(una => una.includes('la nube no contesta') && !una.includes('Su compu, ')),
    `sin la nube: la última copia que se bajó, con su hora y «la nube no contesta» (sin decir si su compu está prendida: no se sabe) (${nota}: ${filas.join(' | ')})`,
  );
  const AVANCE = /terminad|para revisar|en curso|por hacer|esperan?\b/;
  const conAvance = await js(() =>
    [...document.querySelectorAll('.fila-despacho')].map(fila =>
      [...fila.querySelectorAll('.chip')].map(una => una.textContent!.trim()),
    ),
  );
  marco.crearDice('forma3')(
    nota?.includes('La nube no contesta: esto es lo que se bajó antes') &&
      conAvance.every(chips => chips.some(uno => AVANCE.test(uno))),
    `y cada una conserva el avance que se bajó (${JSON.stringify(conAvance)})`,
  );
  const avisa = await js(() => {
    const suya = document.querySelector('#despacho-nota')!;
    return suya.matches('.aviso') && getComputedStyle(suya).backgroundColor !== 'rgba(0, 0, 0, 0)';
  });
  const horas = filas.flatMap(una => una.match(/a las [^:]*:\d\d(?:\s[ap]\. m\.)?/g) ?? []);
  marco.crearDice('u')(
    avisa && horas.every(hora => hora.endsWith('. m.')),
    `lo dice en su caja, y las horas como en todas partes (${horas[0] ?? 'ninguna'})`,
  );
  await foto('despacho-sin-red');
  pon(deLasCopias, { como: 'apagada' });
  pon(deLaNube, { cuenta: 'persona' });
  await volverAlDespacho(marco);
  const pide = await lee('#despacho-tabla');
  dice(
    pide?.texto.includes('La copia para el socio está apagada. Pídele al titular que la prenda') &&
      pide.botones.length === 0,
    `con la copia apagada, quien no la prende sabe a quién pedírselo (${pide?.texto})`,
  );
  await foto('r-despacho-pidele');
  pon(deLaNube, { cuenta: 'titular' });
  await volverAlDespacho(marco);
  const prende = await lee('#despacho-tabla');
  dice(
    prende?.texto.includes('La copia para el socio está apagada. Préndela en Tu cuenta') &&
      JSON.stringify(prende.botones) === '[["Prenderla en Tu cuenta",""]]',
    `y el titular llega de ahí a prenderla (${prende?.texto})`,
  );
  await foto('despacho-apagada');
}

/** Las de un despacho grande, y lo que dice cuando no hay ninguna o no se pudieron traer. */
async function muchas(marco: Marco): Promise<void> {
  const { js, clicEn, hasta } = marco;
  const ahora = Date.now();
  // Lo que ya se pidió llega antes: después taparía lo que se pinta.
  await hasta(`!document.querySelector('#despacho-tabla').ariaBusy`);
  const pinta = (r: CopyListing | null, quien: QuienMiraLaTabla = {}) =>
    js(t => window.pintarDespacho(t), paraTabla(r, ahora, quien));
  const grande = despachoGrande(ahora);
  const { empresa, ejercicio } = grande.vistas![0]!;
  const todas = async (sufijo: Sufijo) => {
    await pinta(grande, {
      decide: true,
      yo: 'p1',
      compu: 'c90',
      mias: { [`${empresa}:${ejercicio}`]: comoTrabajo('/trabajo') },
    });
    const sobra = await js(() => {
      const [tablero, tabla] = ['#tablero', '#despacho-tabla'].map(
        cual => document.querySelector(cual)!.getBoundingClientRect().right,
      );
      return Math.round(tablero! - tabla!);
    });
    marco.dice(sobra <= 40, `la lista usa todo el ancho que hay${sufijo} (le sobran ${sobra} px)`);
    await pantalla(marco, 'despacho-quince', 'La llevan', sufijo);
  };
  await enLasDos(
    marco,
    async sufijo => {
      await todas(sufijo);
      await clicEn('#despacho-archivadas > button');
      await js(() => document.querySelector('#despacho-archivadas')!.scrollIntoView());
      await pantalla(marco, 'despacho-archivadas', 'Legajo cerrado', sufijo);
      await clicEn('#despacho-archivadas > button');
      await js(() => document.querySelector('#visor')!.scrollTo(0, 0));
    },
    todas,
  );
  await pinta({ copia: true, vistas: [] });
  await pantalla(marco, 'despacho-ninguna', 'Todavía ninguna compu');
  await pinta(null);
  await pantalla(marco, 'despacho-falla', 'Volver a revisar');
}

/** Quien guarda aquí sus copias también lee que el disco no está protegido. */
async function sinProteger(marco: Marco): Promise<void> {
  const { js, crearDice, hasta, foto, pon } = marco;
  const dice = crearDice('w');
  const alVolver = () => js(() => void dispatchEvent(new Event('focus')));
  await volverAlDespacho(marco);
  pon(delDisco, { dice: 'FileVault is Off.' });
  await alVolver();
  const arriba = await hasta(
    `document.querySelector('#aviso-disco').checkVisibility() &&
      document.querySelector('#aviso-disco').getBoundingClientRect().bottom <=
        document.querySelector('#despacho').getBoundingClientRect().top`,
    5000,
  );
  const lugares = await js(() =>
    ['#aviso-disco', '#despacho'].map(cual => {
      const { top, bottom } = document.querySelector(cual)!.getBoundingClientRect();
      return `${cual}: ${top} a ${bottom}`;
    }),
  );
  dice(
    arriba,
    `en «Todas las auditorías», el aviso del disco sin proteger va arriba de la tabla (${lugares.join(', ')})`,
  );
  await foto('w-disco-despacho');
  pon(delDisco, { dice: '' });
  await alVolver();
  await hasta(`document.querySelector('#aviso-disco').hidden`, 5000);
}

export const delDespacho = recorrido(
  { nombre: 'del-despacho', etiqueta: 'despacho' },
  async marco => {
    const { parte, js } = marco;
    const detalle = await js(() => document.querySelector('#del-despacho-detalle')!.textContent);
    await parte('la lista', () => laLista(marco));
    await parte('mientras llegan', () => trayendo(marco));
    await parte('la copia', () => soloVer(marco));
    await parte('un papel', () => unPapel(marco));
    await parte('una nota', () => unaNota(marco));
    await parte('dos compus', () => deDosCompus(marco));
    await parte('la de esta compu', () => laDeAqui(marco));
    await parte('el disco', () => sinProteger(marco));
    await parte('sin verlas', () => sinVerlas(marco));
    await parte('muchas', () => muchas(marco));
    await js('salirDelDespacho()');
    await js(antes => {
      document.querySelector('#del-despacho-detalle')!.textContent = antes;
    }, detalle);
  },
);
