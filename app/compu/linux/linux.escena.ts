// Preparar Linux en una compu con Windows, desde «Empezar»: lo que la detiene, cada uno de sus momentos y, si
// falla, su diagnóstico y un reporte sin salir de ahí.

import { DEL_DESPACHO } from '../../../photo/ejemplos.ts';
import { pantalla } from '../../../photo/escena.ts';
import { enLasDos, type Marco, recorrido } from '../../../photo/marco.ts';
import { foto as deLaLista } from '../../cimientos/nucleo/principal/ejemplo.ts';
import { revisada, WINDOWS } from '../faltas/comun/ejemplo.ts';
import { foto as deLaCompu } from '../faltas/principal/ejemplo.ts';
import { avance } from './comun/pasos.ts';
import { foto as deLinux } from './principal/ejemplo.ts';
import { errorLlano, ultimos } from './principal/renglones.ts';
import type { Momento } from './renderer/vista.ts';

const SALIDA = [
  'varemo: paso 2 de 7: los programas del sistema (LibreOffice, poppler, tesseract con español, el sandbox)',
  'dpkg: error al procesar el paquete libreoffice-core (--configure):',
  ' el subproceso instalado paquete libreoffice-core script post-installation devolvió el código de salida de error 1',
  'E: Sub-process /usr/bin/dpkg returned an error code (1)',
  'varemo: error: no se pudo preparar Linux (arriba, el paso que falló)',
];
const FALLO: Momento = {
  en: 'error',
  paso: 4,
  ultimos: ultimos(SALIDA),
  error: errorLlano('programas', { paso: 4, falta: null, salida: SALIDA }),
};
/** No es del internet, y Windows lo dice dos veces. */
const DE_WINDOWS = [
  'varemo: instalando Ubuntu (de Microsoft y Canonical)',
  ...Array<string>(2).fill(
    '  La operación solicitada se realizó correctamente. Los cambios se aplicarán una vez que se reinicie el sistema.',
  ),
  'varemo: error: no se instaló Ubuntu',
];
const SIN_UBUNTU: Momento = {
  en: 'error',
  paso: 2,
  ultimos: ultimos(DE_WINDOWS),
  error: errorLlano('no se instaló Ubuntu', { paso: 2, falta: null, salida: DE_WINDOWS }),
};
const DEL_DIAGNOSTICO = [
  'Versión de Varemo',
  'Sistema',
  'Memoria',
  'Espacio libre',
  '¿Mi compu sirve?',
  'Virtualización',
  'WSL',
  'Claude Code',
];

const leer = ({ js }: Marco) =>
  js(() => {
    const $ = (cual: string) => document.querySelector<HTMLElement>(cual)!;
    const texto = (cual: string) => ($(cual).checkVisibility() ? $(cual).textContent!.trim() : '');
    const pasos = [...document.querySelectorAll<HTMLElement>('#linux-pasos > li')];
    const marcas = (suyos: Iterable<HTMLElement | SVGElement>) =>
      [...suyos].map(uno => uno.dataset.marca).join();
    return {
      titulo: texto('#vista-linux-titulo'),
      nota: texto('#linux-nota'),
      paso: texto('#linux-paso'),
      permiso: texto('#linux-permiso'),
      accion: texto('#linux-principal'),
      ya: texto('#linux-ya'),
      bitacora: texto('#linux-bitacora'),
      diagnostico: texto('#linux-diagnostico'),
      ultimos: texto('#linux-renglones').split('\n'),
      arcos: marcas(document.querySelectorAll<SVGElement>('.linux-arco')),
      pasos: marcas(pasos),
      detalles: pasos.map(uno => uno.textContent!),
    };
  });

/** Manda el diagnóstico de lo que falló y regresa con su folio. */
async function diagnostico(marco: Marco, sufijo: '' | '-chica'): Promise<void> {
  const { js, clicEn, hasta, dice, lee } = marco;
  const MANDAR = '#diagnostico-mandar';
  await clicEn('#linux-diagnostico');
  await hasta(`!document.querySelector('${MANDAR}').disabled`);
  await clicEn('#diagnostico-contenido summary');
  const textos = (cual: string) =>
    js(
      que =>
        [...document.querySelectorAll(`#diagnostico-contenido ${que}`)].map(u => u.textContent!),
      cual,
    );
  const [datos, partes, notas, falla] = [
    await textos('dt'),
    await textos('summary'),
    await textos('.nota'),
    (await textos('.diagnostico-falla')).join(),
  ];
  dice(
    (await lee('#diagnostico .hoja-nombre'))?.texto.startsWith('Preparando tu compu') &&
      falla.includes('paso 4') &&
      DEL_DIAGNOSTICO.every(uno => datos.includes(uno)) &&
      partes.length === 2 &&
      partes[0] === 'Lo último de la preparación (7 renglones)' &&
      notas.some(nota => nota.includes('nube de Varemo lo revisa otra vez')) &&
      (await lee(MANDAR))?.texto === 'Mandar diagnóstico',
    `antes de mandarlo se ve entero: ${falla} ${datos.join(', ')} | ${partes.join(', ')}`,
  );
  await pantalla(marco, 'diagnostico', 'Lo último de la preparación', sufijo);
  await clicEn(MANDAR);
  await hasta("!!document.querySelector('#diagnostico-resultado .folio')");
  const gracias = (await lee('#diagnostico-resultado .comentario-gracias'))?.texto ?? '';
  const folio = /^Recibido, (D-[0-9A-F]{6})\. Con este folio te ayudamos en soporte/.exec(
    gracias,
  )?.[1];
  dice(
    folio &&
      (await lee('#diagnostico-resultado .folio'))?.texto === folio &&
      (await lee(MANDAR))?.texto === 'Cerrar' &&
      (await lee('#diagnostico-pie-nota'))?.texto.startsWith(`Tu folio: ${folio}.`),
    `al mandarlo, su folio: “${gracias.slice(0, 40)}…”`,
  );
  if (!sufijo) await marco.foto('diagnostico-recibido');
  await clicEn(MANDAR);
  dice(!(await lee('#diagnostico'))?.seVe, '«Cerrar» regresa a lo que falló');
}

export const linux = recorrido({ nombre: 'linux', sinAuditoria: true }, async marco => {
  const { js, clicEn, hasta, dice, foto, pon, lee, revisa } = marco;
  const win14 = marco.crearDice('win14');
  const enVista = (vista: string) => hasta(`vistaActual === '${vista}'`);
  const en = async (momento: Momento) => {
    await js(suyo => window.pintarLinux(suyo), momento);
    return leer(marco);
  };
  pon(deLinux, { estado: { ...deLinux.estado, activo: true, listo: false } });
  const laDeAntes = deLaCompu.compu;
  pon(deLaCompu, { compu: revisada(WINDOWS) });

  const empezar = async () => {
    await js("mostrar('bienvenida')");
    await clicEn('#empezar');
    return enVista('linux');
  };
  deLaLista.otras = DEL_DESPACHO;
  await empezar();
  const tarda = await leer(marco);
  dice(
    tarda.titulo === 'Linux todavía no contesta' && tarda.nota.includes('sigues solo'),
    `a quien ya trabajaba aquí no se le dice que le falta prepararla (${tarda.titulo})`,
  );
  await enLasDos(marco, sufijo => foto(`linux-no-contesta${sufijo}`));
  deLaLista.otras = [];

  const empieza = await empezar();
  const antes = await leer(marco);
  dice(
    empieza &&
      antes.titulo === 'Preparemos tu compu' &&
      antes.pasos === ',,,,,,' &&
      antes.nota.includes('10 minutos') &&
      ['permiso', '“Sí”', 'reiniciar'].every(uno => antes.permiso.includes(uno)) &&
      antes.accion === 'Preparar mi compu',
    `«Empezar», en Windows sin Linux: qué se va a preparar, cuánto tarda y el permiso de Windows (${antes.titulo})`,
  );
  await enLasDos(marco, sufijo => foto(`linux-antes${sufijo}`));
  await clicEn('#linux-principal');
  dice(
    (await enVista('compu')) &&
      (await lee('#compu-seguir'))?.texto === 'Intentar de todos modos' &&
      (await lee('#compu-nota'))?.texto.includes('Antes de preparar Linux'),
    'con la virtualización apagada, primero dice qué falta y no pide el permiso de Windows',
  );

  await js("mostrar('linux')");
  const permiso = await en({ en: 'corriendo', avance: avance(1, true) });
  dice(
    permiso.titulo === 'Preparando tu compu' &&
      permiso.paso === 'Paso 1 de 7: activar Linux en Windows' &&
      permiso.permiso.includes('te pide permiso') &&
      permiso.permiso.includes('barra de tareas') &&
      permiso.arcos === 'actual,,,,,,' &&
      permiso.accion === '',
    `mientras Windows pide permiso, dónde buscarlo (${permiso.permiso})`,
  );
  await foto('linux-permiso');
  const segundo = await en({ en: 'corriendo', avance: avance(2) });
  const bienvenida = await lee('#linux-wsl');
  win14(
    segundo.paso === 'Paso 2 de 7: bajar Ubuntu' &&
      bienvenida?.seVe &&
      bienvenida.texto ===
        'Si Windows abre “Te damos la bienvenida a WSL”, ciérrala: Varemo sigue solo.',
    `mientras baja Ubuntu, qué hacer con la ventana que abre WSL (${bienvenida?.texto})`,
  );
  await revisa('Preparando tu compu, bajando Ubuntu');
  await foto('win14-linux-bienvenida');
  const cuarto = await en({ en: 'corriendo', avance: avance(4) });
  dice(
    cuarto.paso === 'Paso 4 de 7: los programas de los papeles' &&
      cuarto.arcos === 'hecho,hecho,hecho,actual,,,' &&
      cuarto.pasos === cuarto.arcos &&
      cuarto.permiso === '' &&
      !(await lee('#linux-wsl'))?.seVe &&
      cuarto.detalles[3]!.includes('LibreOffice'),
    `a la mitad: el anillo y la lista dicen lo mismo (${cuarto.paso})`,
  );
  await foto('linux-paso');
  const reiniciar = await en({ en: 'reiniciar' });
  dice(
    reiniciar.titulo === 'Falta reiniciar una vez' &&
      reiniciar.nota.includes('se abre solo') &&
      reiniciar.nota.includes('Guarda lo que tengas abierto') &&
      reiniciar.accion === 'Reiniciar ahora' &&
      reiniciar.ya === 'Ya reinicié' &&
      reiniciar.arcos === 'hecho,,,,,,',
    'si hay que reiniciar: qué guardar antes, y que al volver sigue solo',
  );
  await foto('linux-reiniciar');

  const fallo = await en(FALLO);
  dice(
    fallo.titulo === 'No se pudo preparar tu compu' &&
      fallo.nota.includes('paso 4') &&
      !fallo.nota.includes('internet') &&
      fallo.nota.includes('Abajo, lo último') &&
      fallo.bitacora !== '' &&
      fallo.ultimos.length === 3 &&
      !fallo.ultimos.some(uno => uno.startsWith('varemo:')) &&
      fallo.accion === 'Volver a intentar' &&
      fallo.arcos === 'hecho,hecho,hecho,fallo,,,',
    `si falla, en qué paso y lo último que se dijo, sin culpar al internet (${fallo.nota})`,
  );
  dice(fallo.diagnostico === 'Mandar diagnóstico', 'la falla trae «Mandar diagnóstico»');
  await enLasDos(marco, async sufijo => {
    await pantalla(marco, 'linux-error', 'Lo último que quedó anotado', sufijo);
    await diagnostico(marco, sufijo);
  });

  const sinUbuntu = await en(SIN_UBUNTU);
  const anotado = await lee('#linux-folio');
  win14(
    sinUbuntu.nota.includes('paso 2, “bajar Ubuntu”') &&
      !/internet/i.test(sinUbuntu.nota) &&
      sinUbuntu.ultimos.length === 1 &&
      sinUbuntu.ultimos[0]!.includes('reinicie el sistema') &&
      sinUbuntu.arcos.startsWith('hecho,fallo'),
    `una falla que no es del internet no lo culpa, y lo que Windows repite sale una vez (${sinUbuntu.nota} ${sinUbuntu.ultimos.join(' / ')})`,
  );
  win14(
    anotado?.seVe &&
      /^Diagnóstico mandado\. Tu folio: D-[0-9A-F]{6}\. Con él te ayudamos en soporte\.$/.test(
        anotado.texto,
      ),
    `con el diagnóstico mandado, su folio se queda ahí (${anotado?.texto})`,
  );
  await revisa('Preparando tu compu, con el folio del diagnóstico');
  await foto('win14-linux-folio');

  await clicEn('#comentarios-boton');
  await clicEn('#comentarios-menu [data-tipo="error"]');
  await marco.esperaHoja('comentario');
  const donde = await lee('#comentario-contexto dd');
  const alto = await js(
    () => document.querySelector<HTMLElement>('#comentario .hoja')!.offsetHeight,
  );
  dice(
    alto > 200 &&
      (await enVista('linux')) &&
      (await lee('#comentario-diagnostico'))?.seVe &&
      (await js("document.querySelector('#comentario-contexto dd').textContent")) ===
        'Preparando tu compu',
    `un error se reporta sin salir de la preparación (${donde?.texto})`,
  );
  await clicEn('#comentario-cerrar');

  deLaCompu.compu = laDeAntes;
  await clicEn('#linux-principal');
  await hasta("document.querySelector('#linux-principal').textContent === 'Continuar'");
  const lista = await leer(marco);
  dice(
    lista.titulo === 'Tu compu está lista' &&
      lista.arcos === Array(7).fill('hecho').join() &&
      lista.accion === 'Continuar' &&
      !(await lee('#linux-folio'))?.seVe,
    '«Volver a intentar» la revisa otra vez, la prepara y dice que está lista, ya sin el folio de antes',
  );
  await foto('linux-lista');
  await clicEn('#linux-principal');
  dice(await enVista('conexion'), '«Continuar» lleva a conectar la cuenta de Claude');
});
