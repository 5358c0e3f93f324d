// La auditoría de ejemplo, de verdad: donde se ofrece, lo que pregunta, cómo se ve abierta, volver a empezar
// y quitarla. La arma el programa del plugin, en los datos de las fotos.
import { existsSync, realpathSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { dirname, join, sep } from 'node:path';
import { enLasDos, type Marco, recorrido } from '../../../photo/marco.ts';
import { foto as deLaNube } from '../../cimientos/nube/principal/ejemplo.ts';
import type { ListaDeAuditorias } from '../../cimientos/nucleo/comun/registros.ts';
import { foto as delPanel } from '../../cimientos/panel/principal/ejemplo.ts';
import { carpetaDe, type Trabajo } from '../../cimientos/puente/comun/trabajo.ts';
import { foto as deLaGuia } from '../../compu/guia/principal/ejemplo.ts';
import { paraTabla } from '../../distancia/copias/comun/tabla.ts';

const CAJAS = {
  guia: '#guia-ejemplo',
  letrero: '#letrero-ejemplo',
  despacho: '#despacho-primera',
} as const;
const MARCA = 'lo_que_cambie.txt';
const DOS = ['Auditoría de ejemplo', 'Auditoría de ejemplo (originales)'];
const ABRIR = 'Cancelar,Abrir la auditoría de ejemplo';

const textos = (botones: readonly (readonly [string, string])[] = []) =>
  botones.map(([texto]) => texto).join();

/** Pica lo que pregunta antes de hacer, y lee la pregunta. */
async function preguntar({ clicEn, hasta, lee, js }: Marco, caja: string, boton: string) {
  const suya = `${caja} .pregunta-quita`;
  await clicEn(boton);
  await hasta(`document.querySelector('${suya}')?.checkVisibility()`);
  const [titulo, azul] = await js(cual => {
    const una = document.querySelector(cual);
    return [
      una?.querySelector('.pregunta-quita-titulo')?.textContent,
      una?.classList.contains('cambia'),
    ];
  }, suya);
  const leida = await lee(suya);
  return { titulo, roja: azul === false, texto: leida?.texto, botones: leida?.botones };
}

const contestar = ({ clicEn }: Marco, caja: string, cual: 'no' | 'si') =>
  clicEn(`${caja} .pregunta-quita button:${cual === 'no' ? 'first' : 'last'}-of-type`);

/** La de ejemplo, como la tiene el registro de esta compu. */
async function laDeEjemplo({ js }: Marco) {
  const { actual, auditorias } = await js<ListaDeAuditorias<Trabajo>>('varemo.auditorias()');
  const una = auditorias.find(({ ejemplo }) => ejemplo);
  return una ? { ...una, trabajo: carpetaDe(una.trabajo), abierta: una.trabajo === actual } : null;
}

/**
 * La página de las fotos no sigue lo que cambia: se le pide lo de la que se acaba de abrir. Con la compu
 * ocupada, la lista la da primero sin haber leído su nombre.
 */
async function alDia({ js }: Marco): Promise<void> {
  for (let vez = 0; vez < 20; vez++) {
    const lista = await js<ListaDeAuditorias>('varemo.auditorias()');
    if (!lista.auditorias.some(({ falla }) => falla)) break;
  }
  await js('pintarAuditorias()');
  await js('varemo.visor().then(pintarVisor)');
}

async function enLosPrimerosPasos(marco: Marco): Promise<void> {
  const { js, pon, hasta, lee, dice, revisa, foto } = marco;
  pon(deLaGuia, { momento: 'prueba' });
  await js("mostrar('guia')");
  await hasta(`document.querySelector('${CAJAS.guia} button')?.checkVisibility()`);
  await hasta(`document.querySelector('[data-paso=prueba].actual')`);
  const caja = await lee(CAJAS.guia);
  const tarjeta = await lee('#vista-guia');
  const principales = tarjeta?.botones.filter(([, clase]) => clase === 'principal');
  const deVidrio = await js(
    cual => !!document.querySelector(`${cual} button.boton-vidrio`),
    CAJAS.guia,
  );
  dice(
    caja?.seVe &&
      textos(caja.botones) === 'Probar con una auditoría de ejemplo' &&
      deVidrio &&
      caja.texto.includes('antes de poner tus datos') &&
      textos(principales) === 'Hacer la prueba',
    `en los primeros pasos se ofrece de secundaria, y el único principal es el del paso que sigue (${JSON.stringify(caja)} ${textos(principales)})`,
  );
  await js(cual => document.querySelector(cual)!.scrollIntoView({ block: 'center' }), CAJAS.guia);
  await revisa('los primeros pasos, con la auditoría de ejemplo');
  await foto('ejemplo-guia');

  const pregunta = await preguntar(marco, CAJAS.guia, `${CAJAS.guia} button`);
  dice(
    pregunta.titulo === '¿Abrir una auditoría de ejemplo?' &&
      pregunta.texto?.includes('No gasta de tu límite') &&
      textos(pregunta.botones) === ABRIR &&
      !pregunta.roja &&
      !(await lee(`${CAJAS.guia} .botones-tarjeta`))?.seVe,
    `antes de armarla pregunta ahí mismo, en lugar de su botón (${JSON.stringify(pregunta)})`,
  );
  await revisa('la pregunta de la auditoría de ejemplo');
  await foto('ejemplo-pregunta');
}

async function abierta(marco: Marco): Promise<void> {
  const { js, lee, dice, clicEn, hasta, revisa, foto } = marco;
  const titulo = await lee('#visor-titulo');
  const letrero = await lee(CAJAS.letrero);
  const rotulo = await lee('#ejemplo-titulo');
  const texto = await lee('#ejemplo-texto');
  dice(
    titulo?.texto === 'Comercializadora Ejemplo, S.A. de C.V.' &&
      letrero?.seVe &&
      rotulo?.texto === 'Auditoría de ejemplo' &&
      texto?.seVe &&
      texto.texto.includes('empresa inventada'),
    `abierta, su letrero dice que la empresa es inventada (${titulo?.texto}: ${texto?.texto})`,
  );
  const botones = await js(() =>
    [...document.querySelectorAll('#ejemplo-botones button')].map(
      uno => `${uno.textContent}:${uno.matches('.peligro') ? 'peligro' : uno.classList[0]}`,
    ),
  );
  dice(
    botones.join() === 'Volver a empezar:boton-vidrio,Quitarla:peligro',
    `con «Volver a empezar» en azul claro y «Quitarla» en rojo claro (${botones})`,
  );
  const renglon = await js(() => {
    const una = [...document.querySelectorAll('#auditorias .auditoria')].find(otra =>
      otra.textContent!.includes('Comercializadora Ejemplo'),
    );
    return {
      detalle: una?.querySelector('.detalle')?.textContent,
      actual: una?.matches('.actual, :has([aria-current="true"])'),
    };
  });
  dice(
    renglon.detalle === 'De ejemplo · empresa inventada' && renglon.actual,
    `en la barra lateral, su renglón dice que es de ejemplo (${JSON.stringify(renglon)})`,
  );
  const sobran = await js(() =>
    ['cambiar-nombre', 'revisar-nuevo', 'rutina-boton'].filter(cual => {
      const uno = document.getElementById(cual);
      return !uno || uno.checkVisibility();
    }),
  );
  dice(
    sobran.length === 0,
    `no se le cambia el nombre ni se corre nada en ella: sin «Cambiar el nombre», «Revisar lo nuevo» ni rutina (sobran: ${sobran})`,
  );
  await hasta(`document.querySelector('#mensajes').textContent.includes('auditoría de ejemplo')`);
  const saludo = (await lee('#mensajes'))?.texto;
  dice(
    saludo?.includes('auditoría de ejemplo') && saludo.includes('modelo más chico'),
    `y el asistente saluda diciendo dónde está y que gasta poco (${saludo})`,
  );
  await enLasDos(marco, async sufijo => {
    await revisa(`la auditoría de ejemplo, abierta${sufijo}`);
    await foto(`ejemplo-visor${sufijo}`);
  });

  const enElTitulo = () =>
    js(() => {
      const centro = (cual: string) => {
        const { top, height } = document.querySelector(cual)!.getBoundingClientRect();
        return top + height / 2;
      };
      return Math.abs(centro('#letrero-ejemplo .aviso-simbolo') - centro('#ejemplo-titulo'));
    });
  const cerrado = await enElTitulo();
  await clicEn('.ejemplo-como summary');
  const conElAbierto = await enElTitulo();
  marco.crearDice('gustos2')(
    cerrado <= 2 && conElAbierto <= 2,
    `el ícono del letrero va a la altura de su título, también con “¿Cómo funciona?” abierto (a ${cerrado} y ${conElAbierto} px)`,
  );
  const parrafos = await js(() =>
    [...document.querySelectorAll('.ejemplo-como p')].map(uno => uno.textContent!),
  );
  dice(
    parrafos.length === 3 &&
      parrafos[1]!.includes('no se manda a la nube') &&
      parrafos[2]!.includes('modelo más chico'),
    `«¿Cómo funciona?» lo cuenta en tres párrafos (${parrafos.length})`,
  );
  await revisa('la auditoría de ejemplo, con su “¿Cómo funciona?”');
  await foto('ejemplo-como');
  await clicEn('.ejemplo-como summary');
}

async function otraVez(marco: Marco, trabajo: string): Promise<void> {
  const { dice, hasta, lee, revisa, foto } = marco;
  writeFileSync(join(trabajo, MARCA), 'algo');
  const pregunta = await preguntar(marco, CAJAS.letrero, '#ejemplo-botones button');
  dice(
    pregunta.titulo === '¿Volver a empezar la auditoría de ejemplo?' &&
      pregunta.texto?.includes('No toca tus auditorías') &&
      textos(pregunta.botones) === 'Cancelar,Volver a empezar',
    `«Volver a empezar» pregunta antes (${JSON.stringify(pregunta)})`,
  );
  await revisa('la pregunta de volver a empezar la de ejemplo');
  await foto('ejemplo-otra-vez');
  await contestar(marco, CAJAS.letrero, 'si');
  await hasta(`!document.querySelector('${CAJAS.letrero} .pregunta-quita')`, 20_000);
  await alDia(marco);
  const nueva = await laDeEjemplo(marco);
  dice(
    nueva?.abierta &&
      existsSync(nueva.trabajo) &&
      !existsSync(join(nueva.trabajo, MARCA)) &&
      (await lee(CAJAS.letrero))?.seVe,
    `queda como la primera vez y abierta (${nueva?.trabajo ?? 'ya no está'})`,
  );
}

async function quitarla(marco: Marco, trabajo: string): Promise<void> {
  const { js, dice, hasta, revisa, foto } = marco;
  const pregunta = await preguntar(marco, CAJAS.letrero, '#ejemplo-botones .peligro');
  dice(
    pregunta.titulo === '¿Quitar la auditoría de ejemplo?' &&
      pregunta.roja &&
      pregunta.botones?.at(-1)?.[1] === 'quita' &&
      textos(pregunta.botones) === 'Cancelar,Quitarla',
    `«Quitarla» pregunta en rojo (${JSON.stringify(pregunta)})`,
  );
  await revisa('la pregunta de quitar la de ejemplo');
  await foto('ejemplo-quitar');
  await contestar(marco, CAJAS.letrero, 'si');
  await hasta(`!document.querySelector('${CAJAS.letrero} .pregunta-quita')`, 20_000);
  await alDia(marco);
  await hasta(
    `!document.querySelector('#auditorias').textContent.includes('Comercializadora Ejemplo')`,
  );
  const quedan = DOS.filter(una => existsSync(join(dirname(trabajo), una)));
  const enLaLista = await js(() =>
    document.querySelector('#auditorias')!.textContent!.includes('Comercializadora Ejemplo'),
  );
  dice(
    (await laDeEjemplo(marco)) === null && quedan.length === 0 && !enLaLista,
    `quitada, sale de la lista y sus carpetas se borran (quedan: ${quedan})`,
  );
}

async function enElDespacho(marco: Marco): Promise<void> {
  const { js, clicEn, hasta, lee, dice, revisa, foto } = marco;
  await js('abrirDespacho().then(() => null)');
  await js(
    tabla => window.pintarDespacho(tabla),
    paraTabla({ copia: true, vistas: [] }, Date.now(), {}),
  );
  await hasta(`document.querySelector('#despacho-ejemplo').checkVisibility()`);
  const tarjeta = await lee(CAJAS.despacho);
  const clases = await js(
    cual =>
      [...document.querySelectorAll(`${cual} .botones-tarjeta button`)].map(b => b.classList[0]),
    CAJAS.despacho,
  );
  dice(
    tarjeta?.seVe &&
      textos(tarjeta.botones) === 'Probar con una auditoría de ejemplo,Dar de alta' &&
      clases.join() === 'boton-vidrio,boton-acento' &&
      (await lee('#despacho-ejemplo-texto'))?.texto.includes('empresa inventada'),
    `en «Todas las auditorías», sin ninguna, se ofrece junto a «Dar de alta» (${JSON.stringify(tarjeta)})`,
  );
  const alta = await js(cual => {
    const [tarjeta, boton, tabla] = [cual, '#despacho-primera-alta', '#despacho-tabla'].map(uno =>
      document.querySelector(uno)!.getBoundingClientRect(),
    );
    return { arriba: tarjeta!.bottom <= tabla!.top, orilla: tarjeta!.right - boton!.right };
  }, CAJAS.despacho);
  marco.crearDice('z')(
    alta.arriba && alta.orilla < 40,
    `sin ninguna, lo primero es darla de alta: arriba de la tabla, con su botón a la derecha (${JSON.stringify(alta)})`,
  );
  await revisa('Todas las auditorías, con la de ejemplo');
  await foto('ejemplo-despacho');
  const pregunta = await preguntar(marco, CAJAS.despacho, '#despacho-ejemplo');
  dice(
    pregunta.titulo === '¿Abrir una auditoría de ejemplo?' && textos(pregunta.botones) === ABRIR,
    `ahí también pregunta antes (${JSON.stringify(pregunta)})`,
  );
  await foto('ejemplo-despacho-pregunta');
  await contestar(marco, CAJAS.despacho, 'no');
  dice(
    (await hasta(`!document.querySelector('${CAJAS.despacho} .pregunta-quita')`)) &&
      (await lee(`${CAJAS.despacho} .botones-tarjeta`))?.seVe,
    '«Cancelar» regresa sus botones y no deja la pregunta',
  );
  await clicEn('#despacho-primera-alta');
  marco.crearDice('z')(await hasta(`vistaActual === 'alta'`), '«Dar de alta» abre el alta');
  await clicEn('#alta-cancelar');
}

/** Quien firma y no lleva ninguna entra a revisar las de las demás compus. */
async function soloRevisa(marco: Marco): Promise<void> {
  const { js, pon, hasta, lee, revisa, foto } = marco;
  const dice = marco.crearDice('z');
  pon(deLaNube, { cuenta: 'socio' });
  pon(deLaGuia, { momento: 'socio' });
  await js('revisarDelDespacho().then(() => null)');
  await js('varemo.guia().then(ponerGuia)');
  await js('abrirDespacho({ forzar: true }).then(() => null)');
  await hasta(`document.querySelector('#despacho-tabla .fila-despacho')`);
  const visto = await js(() => {
    const arriba = (cual: string) => document.querySelector(cual)!.getBoundingClientRect().top;
    return {
      primero: arriba('#del-despacho') < arriba('#nueva-auditoria'),
      alta: document.querySelector('#nueva-auditoria')!.checkVisibility(),
      rotulo: document.querySelector('#auditorias-rotulo')!.checkVisibility(),
      equipo: document.querySelector('#equipo-estado')!.textContent,
      chips: [...document.querySelectorAll('#despacho-tabla .despacho-chips')].map(
        una => una.querySelector('.chip')!.textContent!,
      ),
    };
  });
  dice(
    visto.primero && visto.alta && !visto.rotulo,
    `a quien sólo revisa, «Del despacho» le sale primero, y «Nueva auditoría» sigue ahí (${JSON.stringify(visto)})`,
  );
  dice(
    visto.equipo === 'Quién hace qué',
    `y «Tu equipo» no le habla de una fila que aquí no tiene (${visto.equipo})`,
  );
  dice(
    visto.chips.length > 0 && visto.chips.every(uno => uno.endsWith('para revisar')),
    `de cada una, primero lo que espera que revise (${visto.chips.join(', ')})`,
  );
  await revisa('Todas las auditorías, del socio');
  await foto('z-socio-panel');
  await js(
    tabla => window.pintarDespacho(tabla),
    paraTabla({ copia: true, vistas: [] }, Date.now(), {}),
  );
  dice(
    !(await lee(CAJAS.despacho))?.seVe,
    'y sin ninguna todavía, no se le pide dar de alta la primera',
  );
}

export const ejemplo = recorrido({ nombre: 'ejemplo', sinAuditoria: true }, async marco => {
  const { js, pon, dice, hasta, parte } = marco;
  await parte('los primeros pasos', () => enLosPrimerosPasos(marco));

  pon(delPanel, { deVerdad: true });
  await contestar(marco, CAJAS.guia, 'si');
  await hasta(`vistaActual === 'asistente'`, 30_000);
  await alDia(marco);
  const una = await laDeEjemplo(marco);
  const aparte = realpathSync(tmpdir()) + sep;
  dice(
    una?.abierta && una.ejemplo && una.prueba && realpathSync(una.trabajo).startsWith(aparte),
    `se arma y se abre, marcada como de ejemplo y de prueba, en los datos de las fotos (${una?.trabajo ?? 'no se armó'})`,
  );
  if (una) {
    try {
      await parte('abierta', () => abierta(marco));
      await parte('volver a empezar', () => otraVez(marco, una.trabajo));
      await parte('quitarla', () => quitarla(marco, una.trabajo));
    } finally {
      if (await laDeEjemplo(marco)) await js('varemo.quitarEjemplo().then(() => null)');
    }
  }
  await parte('Todas las auditorías', () => enElDespacho(marco));
  await parte('quien sólo revisa', () => soloRevisa(marco));
});
