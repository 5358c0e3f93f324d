// Lo que se decide desde otra ciudad: la lista de quien lo decidió, la hoja «Revisar» de la copia, y lo que ve la compu
// que lo aplicó.
import { foto as delPanel } from '../../app/cimientos/panel/principal/ejemplo.ts';
import { foto as deLasCopias } from '../../app/distancia/copias/principal/ejemplo.ts';
import { ejemplo, ejemploRastro } from '../../app/distancia/decisiones/comun/ejemplo.ts';
import { rastroParaElVisor } from '../../app/distancia/decisiones/comun/rastro.ts';
import type { Decision } from '../../app/distancia/decisiones/comun/registros.ts';
import { foto as deLasDecisiones } from '../../app/distancia/decisiones/principal/ejemplo.ts';
import { PANEL } from '../ejemplo_panel.ts';
import {
  type Corrida,
  crearDice,
  type Escena,
  enLasDos,
  hasta,
  lee,
  pantalla,
  type Sufijo,
} from '../escena.ts';

const dice = crearDice('distancia');

async function suLista(corrida: Corrida, sufijo: Sufijo): Promise<void> {
  const { js, clicEn } = corrida;
  const ahora = Date.now();
  const [primera, ...demas] = ejemplo(ahora).decisiones;
  const porConfirmar: Decision = {
    ...{ ...primera!, id: 'e'.repeat(32), tipo: 'autorizar', estado: 'por_confirmar' },
    ...{ objeto: { correccion: 'C4' }, titulo: 'Autorizar C4' },
  };
  deLasDecisiones.decisiones = { decisiones: [primera!, porConfirmar, ...demas], sin_red: true };
  await js('abrirDespacho()');
  await clicEn('#despacho-decisiones .plegable-boton');
  await js(`document.querySelector('#despacho-decisiones').scrollIntoView({ block: 'start' })`);
  await pantalla(corrida, 'distancia-lista', 'Por aplicar', sufijo);
  const boton = (texto: string) =>
    js(cual => {
      const todos = [...document.querySelectorAll<HTMLElement>('#decisiones-filas button')];
      todos.find(b => b.textContent === cual)!.click();
    }, texto);
  await boton('Retirar');
  await pantalla(corrida, 'distancia-retirar', '¿Retirar esta decisión?', sufijo);
  await boton('Cancelar');
  await boton('Confirmar');
  await pantalla(corrida, 'distancia-confirmar', '¿Confirmar esta decisión?', sufijo);
  await boton('Cancelar');
  await clicEn('#despacho-decisiones .plegable-boton');
}

const enSuSeccion = ({ js }: Corrida, id: string) =>
  js(cual => {
    const seccion = document.querySelector(cual)!;
    seccion.querySelector<HTMLElement>('.plegable-boton')!.click();
    seccion.scrollIntoView({ block: 'start' });
  }, id);

/** Lo que el asistente recomienda se acepta ahí mismo. */
async function susAsi(corrida: Corrida, sufijo: Sufijo): Promise<void> {
  const { js, clicEn } = corrida;
  await clicEn('.fila-despacho[data-clave^="c"]');
  await hasta(js, `document.body.matches('.solo-ver')`);
  await clicEn('#aviso-materialidad .aviso-cabeza');
  await js(`document.querySelector('#aviso-materialidad').scrollIntoView({ block: 'start' })`);
  await pantalla(corrida, 'distancia-recomendado', '“Así” la fija, a distancia', sufijo);
  await clicEn('#materialidad-asi');
  await clicEn('#aviso-materialidad .pregunta-quita .boton-acento');
  await pantalla(corrida, 'distancia-fijada', 'A distancia: por aplicar', sufijo);
  await clicEn('#aviso-materialidad .aviso-cabeza');
  await enSuSeccion(corrida, '#lista-visitas');
  await pantalla(corrida, 'distancia-visitas', '“Así” lo fija, a distancia', sufijo);
  await enSuSeccion(corrida, '#lista-visitas');
  await enSuSeccion(corrida, '#lista-pendientes');
  await pantalla(corrida, 'distancia-asi', 'Platicarlo', sufijo);
  await clicEn('#pendientes-filas .boton-vidrio.a-distancia');
  await pantalla(corrida, 'distancia-escribirle', 'Le llega al asistente', sufijo);
  await clicEn('#pendiente-cerrar');
  await enSuSeccion(corrida, '#lista-pendientes');
}

/** El que sigue se pide, llega y se revisa, sin salir de la hoja. */
async function elQueSigue({ aire, clicEn, controles, foto, js }: Corrida): Promise<void> {
  const sigue = crearDice('ah');
  const ofrece = async () => {
    const { texto = '', botones = [] } = (await lee(js, '#aprobar-sigue')) ?? {};
    return { texto, botones: botones.map(([dice]) => dice).join(', ') };
  };
  const titulo = () => lee(js, '#aprobar-titulo').then(suyo => suyo?.texto ?? '');
  const pedir = await ofrece();
  sigue(
    (await titulo()).startsWith('Aprobaste “') &&
      /Sigue “.+”/.test(pedir.texto) &&
      pedir.botones === 'Cerrar, Pedir el siguiente',
    `ya aprobado a distancia, si no ha llegado: “Pedir el siguiente”, con su nombre (${pedir.texto})`,
  );
  await clicEn('#aprobar-siguiente');
  await hasta(js, `document.querySelector('#aprobar-siguiente').hidden`);
  const pedido = await ofrece();
  sigue(
    pedido.texto.includes('Ya lo pediste: llega') && pedido.botones === 'Cerrar',
    `“Pedir el siguiente” pide de una vez, sin volver a preguntar, y la hoja se queda diciendo cuándo llega (${pedido.texto})`,
  );
  await aire('“Pedir el siguiente”, ya pedido');
  await controles('“Pedir el siguiente”, ya pedido');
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
  await hasta(js, `document.querySelector('#aprobar-cuerpo').checkVisibility()`);
  const boton = await lee(js, '#aprobar-boton');
  sigue(
    (await titulo()).endsWith('a distancia') && boton?.texto === 'Aprobar a distancia',
    `y abre su hoja, a distancia (${await titulo()})`,
  );
  deLasCopias.pedidos = [];
  await js('ponerPedidos([])');
}

async function suHoja(corrida: Corrida, sufijo: Sufijo): Promise<void> {
  const { js, clicEn } = corrida;
  deLasDecisiones.mandadas.length = 0;
  await js(`varemo.abrirVista({ empresa: 'c'.repeat(32), ejercicio: '2026' }).then(copia => {
    const papel = copia.avance.papeles.find(uno => uno.estado === 'listo');
    const entrega = copia.soloVer.indice.find(una => una.papel === papel.nombre);
    return abrirAprobarDistancia(papel, entrega, async () => ({ ok: true }));
  })`);
  await pantalla(corrida, 'distancia-aprobar', 'a distancia', sufijo);
  await clicEn('#aprobar-cambio');
  await js(`document.querySelector('#aprobar-nota').value = 'Falta la conciliación de diciembre'`);
  await pantalla(corrida, 'distancia-cambio', 'Mandar el cambio', sufijo);
  await clicEn('#aprobar-cancelar');
  // Recién abierta, la hoja no toma un clic que ya venía en camino.
  await corrida.espera(800);
  await clicEn('#aprobar-boton');
  await pantalla(corrida, 'distancia-aprisa', 'Sí, ya las revisé: aprobar', sufijo);
  await corrida.espera(800);
  await clicEn('#aprobar-boton');
  await pantalla(corrida, 'ah-pedir-siguiente', 'Tu aprobación ya salió', sufijo);
  if (sufijo) await clicEn('#aprobar-acabar');
  else {
    await elQueSigue(corrida);
    await clicEn('#aprobar-cerrar');
  }
  const [mandada] = deLasDecisiones.mandadas;
  dice(
    mandada?.tipo === 'aprobar' && mandada.nota === 'Falta la conciliación de diciembre',
    `la aprobación sale con su nota (${JSON.stringify(mandada)})`,
  );
  await js('salirDelDespacho()');
}

async function suRastro(corrida: Corrida, sufijo: Sufijo): Promise<void> {
  const { js, clicEn } = corrida;
  const aDistancia = rastroParaElVisor(ejemploRastro(Date.now()), Date.now());
  delPanel.visor = { ...PANEL, aDistancia };
  await js('varemo.visor().then(pintarVisor)');
  await clicEn('#lista-distancia .plegable-boton');
  await js(`document.querySelector('#lista-distancia').scrollIntoView({ block: 'start' })`);
  await pantalla(corrida, 'distancia-compu', 'aprobó “Revisión de bancos” a distancia', sufijo);
  await clicEn('#lista-distancia .plegable-boton');
}

export const aDistancia: Escena = {
  nombre: 'a-distancia',
  async tomar(corrida) {
    const cuantas = `document.querySelector('#del-despacho-detalle').textContent`;
    const detalle = await corrida.js<string>(cuantas);
    await enLasDos(corrida, async sufijo => {
      await suLista(corrida, sufijo);
      await susAsi(corrida, sufijo);
      await suHoja(corrida, sufijo);
      await suRastro(corrida, sufijo);
    });
    deLasDecisiones.decisiones = null;
    delPanel.visor = null;
    await corrida.js('varemo.visor().then(pintarVisor)');
    await corrida.js(`${cuantas} = ${JSON.stringify(detalle)}`);
  },
};
