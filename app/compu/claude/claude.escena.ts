// Conectar la cuenta de Claude, la privacidad de los clientes y lo que se dice de la versión de Claude Code.

import { pantalla } from '../../../photo/escena.ts';
import { enLasDos, type Marco, recorrido } from '../../../photo/marco.ts';
import type { Pill } from '../../cimientos/piezas/comun/pastilla.ts';
import { revisada, WINDOWS } from '../faltas/comun/ejemplo.ts';
import { RANGO_EJEMPLO } from './comun/version/ejemplo.ts';
import { revisar } from './comun/version/rango.ts';
import { type Caso, type ComoEsta, tarjeta } from './comun/version/tarjeta.ts';
import { foto as deClaude, EN_LA_MAC } from './principal/ejemplo.ts';

const HACE_UN_ANIO = { confirmado: '2025-11-08T18:00:00.000Z', plan: 'max' };
const LLAVE = 'org-ejemplo-max';
const AVISO = '#claude-code-aviso';

/** La tarjeta de la versión de Claude Code, como se lee. */
const leer = ({ js }: Marco) =>
  js(() => {
    const suya = document.querySelector<HTMLElement>('#claude-code-aviso')!;
    const texto = (cual: string) => suya.querySelector(cual)?.textContent ?? '';
    const { left, right } = suya.getBoundingClientRect();
    const pliegue = suya.querySelector<HTMLDetailsElement>('.como-funciona');
    return {
      seVe: suya.checkVisibility() && suya.matches('.aviso-plegable') && suya.offsetHeight > 0,
      cabe: left >= 0 && right <= innerWidth,
      tono: ['rojo', 'warn', 'azul', 'ok'].find(uno => suya.querySelector(`.chip.${uno}`)),
      titulo: texto('.aviso-rotulo'),
      texto: texto('.aviso-cuerpo > p'),
      orden: texto('.claude-orden'),
      plegada: pliegue?.open === false,
      botones: [...suya.querySelectorAll('.aviso-botones button')]
        .map(uno => uno.textContent + (uno.matches('.boton-acento') ? '*' : ''))
        .join(' | '),
    };
  });

const EN_WINDOWS = { ...EN_LA_MAC, windows: true } as const;

interface DeTarjeta {
  foto: string;
  caso: Caso;
  version: string;
  como: ComoEsta;
  /** El de su pastilla. */
  tono: Pill['tono'];
  titulo: string;
  /** Con lo que termina. */
  texto: string;
  /** Con * el principal. */
  botones: string;
  /** Enseña, plegado, lo que va a correr. */
  corre?: true;
}

/** Lo que Varemo no pudo hacer solo se hace en una ventana: qué pasa con ella, en cada sistema. */
const EN_LA_VENTANA: readonly DeTarjeta[] = [
  {
    foto: 'r2-claude-code-en-terminal',
    caso: 'en_terminal',
    version: '2.1.280',
    como: EN_LA_MAC,
    tono: 'azul',
    titulo: 'Poniendo al día Claude Code en la Terminal…',
    botones: '',
    texto:
      'Mira la ventana que se abrió: tarda un minuto. Cuando diga “Listo”, ciérrala; si dice que no se pudo, lee ahí por qué. Varemo te avisa aquí.',
  },
  {
    foto: 'r-claude-code-al-dia',
    caso: 'al_dia',
    version: '2.1.300',
    como: EN_LA_MAC,
    tono: 'ok',
    titulo: 'Ya tienes Claude Code 2.1.300',
    botones: 'Entendido*',
    texto:
      'Ya puedes cerrar la ventana de la Terminal. Lo que Varemo empiece desde ahora usa ésta.',
  },
  {
    foto: 'r2-claude-code-powershell',
    caso: 'no_subio',
    version: '2.1.280',
    como: EN_WINDOWS,
    tono: 'rojo',
    titulo: 'Claude Code necesita ponerse al día',
    corre: true,
    texto:
      'Con el botón se abre PowerShell y se pone al día ahí: sólo mírala; se cierra sola al terminar.',
    botones: 'Más tarde | Ponerlo al día en PowerShell*',
  },
  {
    foto: 'r2-claude-code-en-powershell',
    caso: 'en_terminal',
    version: '2.1.280',
    como: EN_WINDOWS,
    tono: 'azul',
    titulo: 'Poniendo al día Claude Code en PowerShell…',
    botones: '',
    texto:
      'Mira la ventana que se abrió: tarda un minuto y se cierra sola. Si se queda abierta, algo falló: lee ahí por qué y ciérrala con Enter. Varemo te avisa aquí.',
  },
  {
    foto: 'r2-claude-code-al-dia-powershell',
    caso: 'al_dia',
    version: '2.1.300',
    como: EN_WINDOWS,
    tono: 'ok',
    titulo: 'Ya tienes Claude Code 2.1.300',
    botones: 'Entendido*',
    texto: 'La ventana de PowerShell se cierra sola. Lo que Varemo empiece desde ahora usa ésta.',
  },
  {
    foto: 'r2-claude-code-no-volvio',
    caso: 'no_volvio',
    version: '2.1.305',
    como: EN_LA_MAC,
    tono: 'rojo',
    titulo: 'No se pudo volver a Claude Code 2.1.300',
    corre: true,
    texto: 'se cambia ahí: sólo mírala y, cuando diga “Listo”, ciérrala.',
    botones: 'Más tarde | Hacerlo en la Terminal*',
  },
];

/** Lo que detiene el trabajo o pide una decisión sale abierto, y no se pliega al cambiar de auditoría. */
async function seQuedaAbierta({ js, crearDice }: Marco, caso: Caso, version: string) {
  const suya = tarjeta(caso, revisar(version, RANGO_EJEMPLO), EN_LA_MAC);
  const abierta = await js(una => {
    const cabeza = () => document.querySelector('#claude-code-aviso > .aviso-cabeza')!;
    window.mostrarClaudeCode(null);
    Object.assign(window, { fotoPlegados: true });
    window.mostrarClaudeCode(una);
    Object.assign(window, { fotoPlegados: false });
    const alSalir = cabeza().ariaExpanded;
    window.cerrarTodo();
    return [alSalir, cabeza().ariaExpanded].join();
  }, suya);
  crearDice('z')(
    abierta === 'true,true',
    `${suya?.titulo}: sale abierta y así se queda al cambiar de auditoría (${abierta})`,
  );
}

async function suVersion(marco: Marco): Promise<void> {
  const { js, pon, hasta, clicEn, revisa, foto } = marco;
  const dice = marco.crearDice('g2b');
  const mostrar = async (caso: Caso, version: string, como: ComoEsta = EN_LA_MAC) => {
    const suya = tarjeta(caso, revisar(version, RANGO_EJEMPLO), como);
    pon(deClaude, { tarjeta: suya });
    await js(una => window.mostrarClaudeCode(una), suya);
    return leer(marco);
  };

  const noSubio = await mostrar('no_subio', '2.1.280');
  dice(
    noSubio.seVe &&
      noSubio.tono === 'rojo' &&
      noSubio.titulo === 'Claude Code necesita ponerse al día' &&
      noSubio.texto.startsWith(
        'Tu compu tiene Claude Code 2.1.280 y Varemo necesita la 2.1.290 o una más nueva. Varemo intentó ponerlo al día y no pudo. Con el botón se abre la Terminal',
      ) &&
      noSubio.texto.endsWith('sólo mírala y, cuando diga “Listo”, ciérrala.') &&
      noSubio.orden === '~/.local/bin/claude update' &&
      noSubio.plegada &&
      noSubio.botones === 'Más tarde | Ponerlo al día en la Terminal*',
    `Claude Code no se pudo poner al día: en rojo, con la orden exacta plegada y un botón que lo hace en la Terminal (${noSubio.titulo})`,
  );
  await seQuedaAbierta(marco, 'no_subio', '2.1.280');
  await revisa('Claude Code que no se pudo poner al día');
  await foto('claude-code-no-subio');
  await clicEn(`${AVISO} .aviso-botones .boton-acento`);
  const DICE = `document.querySelector('${AVISO} .aviso-rotulo').textContent`;
  await hasta(`${DICE}.startsWith('Poniendo al día')`);
  const corre = await leer(marco);
  const donde = marco.app.plataforma === 'win32' ? 'PowerShell' : 'la Terminal';
  marco.crearDice('r')(
    corre.tono === 'azul' &&
      corre.titulo === `Poniendo al día Claude Code en ${donde}…` &&
      corre.texto.includes('Mira la ventana que se abrió') &&
      corre.botones === '',
    `al picarlo, se abre la Terminal con la orden corriendo y la tarjeta dice que mire esa ventana (en las fotos no se abre nada): ${corre.titulo}`,
  );

  for (const una of EN_LA_VENTANA) {
    const { caso, version, como, corre = false } = una;
    const vista = await mostrar(caso, version, como);
    dice(
      vista.seVe &&
        vista.cabe &&
        vista.tono === una.tono &&
        vista.titulo === una.titulo &&
        vista.texto.endsWith(una.texto) &&
        vista.plegada === corre &&
        vista.botones === una.botones,
      `${una.titulo}: ${vista.texto.slice(-58)} (${vista.tono}; ${vista.botones})`,
    );
    await revisa(`Claude Code: ${una.titulo}`);
    await foto(una.foto);
  }

  const mala = await mostrar('mala', '2.1.305');
  dice(
    mala.seVe &&
      mala.tono === 'warn' &&
      mala.titulo === 'Claude Code 2.1.305 falla con Varemo' &&
      mala.texto.includes('Cambia a la 2.1.300, la que probamos') &&
      !mala.orden &&
      mala.botones === 'Más tarde | Volver a la probada*',
    `una versión con una falla conocida: en amarillo, con «Volver a la probada» (${mala.titulo})`,
  );
  await seQuedaAbierta(marco, 'mala', '2.1.305');
  await revisa('Claude Code con una falla conocida');
  await foto('claude-code-mala');

  await clicEn(`${AVISO} .aviso-botones .boton-acento`);
  await hasta(
    `document.querySelector('${AVISO} .aviso-rotulo').textContent.endsWith('la probada')`,
  );
  const volvio = await leer(marco);
  dice(
    volvio.seVe &&
      volvio.tono === 'ok' &&
      volvio.titulo === 'Ya tienes Claude Code 2.1.300, la probada' &&
      volvio.botones === 'Entendido*',
    `de vuelta en la probada: en verde (${volvio.titulo})`,
  );
  await foto('claude-code-volvio');
  await clicEn(`${AVISO} .aviso-botones button`);
  dice(await hasta(`document.querySelector('${AVISO}').hidden`), '«Entendido» la cierra');
}

/** Con un antivirus que revisa las conexiones cifradas, su página puede no dejar entrar: qué hacer. */
async function siNoDejaEntrar(marco: Marco): Promise<void> {
  const { js, pon, clicEn, hasta, lee, revisa, foto } = marco;
  const dice = marco.crearDice('win14');
  const AYUDA = '#conexion-ayuda details';
  const sonda = {
    ...WINDOWS.sonda!,
    firmware: true,
    antivirus: 'Windows Defender | Kaspersky Plus',
  };
  await js(una => window.mostrarCompu(una), revisada({ ...WINDOWS, sonda }));
  await js("mostrar('conexion')");
  await hasta(`document.querySelector('${AYUDA}').checkVisibility()`);
  await clicEn(`${AYUDA} summary`);
  const ayuda = await lee(AYUDA);
  dice(
    ['¿No te deja entrar?', '(en esta compu, Kaspersky Plus)', 'desde tu celular']
      .concat('pausa el antivirus unos minutos')
      .every(frase => ayuda?.texto.includes(frase)),
    `«¿No te deja entrar?» nombra al antivirus de esta compu y dice cómo pasar (${ayuda?.texto.slice(0, 120)}…)`,
  );
  await revisa('Conecta tu cuenta, ¿No te deja entrar?');
  await foto('win14-no-deja-entrar');
  pon(deClaude, { familia: 'max' });
  await js("mostrar('conexion')");
  dice(
    await hasta(`!document.querySelector('${AYUDA}').checkVisibility()`),
    'con la cuenta conectada ya no se ofrece',
  );
}

/** Con un plan personal sin confirmar no se platica: el chat dice qué falta, con su botón. */
async function faltaConfirmar({ js, pon, crearDice, clicEn, hasta, lee, revisa, foto }: Marco) {
  const dice = crearDice('w');
  pon(deClaude, { familia: 'max', privacidad: {} });
  await js("reiniciarChat(), mostrar('asistente')");
  await hasta(`document.querySelector('#saludo .boton-acento')`);
  const pide = await lee('#saludo');
  const titulo = await js(() => {
    const suyo = document.querySelector('.chat-cabeza h2')!;
    return suyo.scrollWidth <= suyo.clientWidth;
  });
  const estado = (await lee('#texto-estado'))?.texto;
  dice(
    pide?.texto.includes('“Ayudar a mejorar Claude”') &&
      pide.botones.map(([texto]) => texto).join() === 'Ir a confirmarlo' &&
      titulo &&
      estado === 'Te espera',
    `el chat dice qué falta y su cabeza, que te espera (${estado}: ${pide?.texto})`,
  );
  await revisa('el chat, sin confirmar lo de los datos de los clientes');
  await foto('w-falta-confirmar');
  await clicEn('#saludo .boton-acento');
  dice(await hasta(`vistaActual === 'conexion'`), 'su botón lleva a confirmarlo');
}

/** Cada tres meses pregunta si sigue apagado, sin detener nada; contestarlo pide estar seguro. */
async function elRecordatorio(marco: Marco): Promise<void> {
  const { js, pon, lee, clicEn, hasta, revisa, foto } = marco;
  const dice = marco.crearDice('v');
  const AVISO_DATOS = '#aviso-datos';
  const con = async (cambio: Partial<typeof deClaude>) => {
    pon(deClaude, cambio);
    await js('revisarAvisoDatos().then(() => null)');
    return (await lee(AVISO_DATOS))?.seVe === true;
  };
  const hace = (dias: number) => {
    const confirmado = new Date(Date.now() - dias * 86_400_000).toISOString();
    return { [LLAVE]: { confirmado, plan: 'max' } };
  };
  const antes = await con({ privacidad: hace(89) });
  const primera = hace(91);
  const sale = await con({ privacidad: primera });
  const cabeza = await lee(`${AVISO_DATOS} .aviso-cabeza`);
  const plegado = await js<boolean>(
    `document.querySelector('${AVISO_DATOS} .aviso-cabeza').ariaExpanded === 'false'`,
  );
  dice(
    !antes && sale && plegado && cabeza?.texto === '¿Sigue apagado “Ayudar a mejorar Claude”?',
    `a los 89 días, nada; a los 91, plegado, pregunta si sigue apagado (${cabeza?.texto})`,
  );
  await clicEn(`${AVISO_DATOS} .aviso-cabeza`);
  await pantalla(marco, 'claude-tres-meses', 'Hace tres meses confirmaste');
  const botones = (await lee(`${AVISO_DATOS} .aviso-botones`))?.botones.map(([texto]) => texto);
  dice(
    botones?.join() === 'Abrir Privacidad,Sigue apagado',
    `con qué verlo y con qué contestarlo (${botones})`,
  );
  await clicEn(`${AVISO_DATOS} .aviso-botones .boton-acento`);
  const pregunta = await lee(`${AVISO_DATOS} .pregunta-quita`);
  dice(
    ['¿Seguro que sigue apagado?', 'tres meses', 'cancela y ábrelo con “Abrir Privacidad”'].every(
      frase => pregunta?.texto.includes(frase),
    ) &&
      pregunta?.botones.map(([texto]) => texto).join() === 'Cancelar,Sí, sigue apagado' &&
      !deClaude.privacidad[LLAVE]?.renovado,
    `antes de anotarlo pregunta si lo vio (${pregunta?.texto})`,
  );
  await revisa('el recordatorio de los datos de tus clientes');
  await foto('v-datos-aviso-seguro');
  await clicEn(`${AVISO_DATOS} .pregunta-quita .boton-acento`);
  const seFue = await hasta(`!document.querySelector('${AVISO_DATOS}').checkVisibility()`);
  const { confirmado, renovado } = deClaude.privacidad[LLAVE]!;
  dice(
    seFue &&
      confirmado === primera[LLAVE]!.confirmado &&
      Date.now() - Date.parse(renovado ?? '') < 60_000,
    `se va, y se anota hoy sin perder la primera vez (${confirmado}, ${renovado})`,
  );

  await con({ privacidad: primera });
  await js('abrirDespacho().then(() => null)');
  await hasta(`!document.querySelector('#despacho-tabla').ariaBusy`);
  const arriba = await js(cual => {
    const aviso = document.querySelector(cual)!;
    const [suyo, despacho, titulo] = [aviso, '#despacho', '.visor-cabeza'].map(uno =>
      (uno instanceof Element ? uno : document.querySelector(uno)!).getBoundingClientRect(),
    );
    return aviso.checkVisibility() && suyo!.bottom <= despacho!.top && suyo!.top >= titulo!.bottom;
  }, AVISO_DATOS);
  dice(arriba, 'en «Todas las auditorías» también se ve, arriba de la lista: es de su cuenta');
  await js('salirDelDespacho()');
  const otras = [await con({ familia: 'sin_cuenta' }), await con({ familia: 'team' })];
  dice(!otras.includes(true), 'sin cuenta conectada o con un plan de empresa no pregunta nada');
}

export const claude = recorrido({ nombre: 'claude' }, async marco => {
  const { js, pon } = marco;
  await marco.parte('su versión', () => suVersion(marco));
  await enLasDos(marco, async sufijo => {
    pon(deClaude, { familia: 'sin_cuenta' });
    await js("mostrar('conexion')");
    await pantalla(marco, 'conexion-sin-cuenta', 'Para seguir, entra con tu cuenta.', sufijo);
    if (!sufijo) return;
    await js('esperarEntrada(true), preguntarPorOtroAparato()');
    await pantalla(marco, 'conexion-codigo', '¿La página te dio un código?', sufijo);
    await js('dejarDeEsperarEntrada()');
  });

  const alto = await js(() => {
    const casa = document.querySelector<HTMLElement>('main')!;
    const vista = document.querySelector('#vista-conexion')!;
    casa.style.cssText = 'flex: none; height: 260px';
    vista.scrollTop = 0;
    const [arriba, titulo] = [vista, document.querySelector('#vista-conexion-titulo')!].map(
      uno => uno.getBoundingClientRect().top,
    );
    casa.removeAttribute('style');
    return Math.round(titulo! - arriba!);
  });
  marco.dice(alto >= 0, `con muy poco alto se ve desde su título (a ${alto} px de arriba)`);

  pon(deClaude, { familia: 'sin_cuenta' });
  await marco.parte('¿No te deja entrar?', () => siNoDejaEntrar(marco));

  pon(deClaude, { familia: 'max', privacidad: { [LLAVE]: HACE_UN_ANIO } });
  await js("mostrar('asistente')");
  await marco.parte('el recordatorio', () => elRecordatorio(marco));
  await marco.parte('falta confirmar lo de los datos', () => faltaConfirmar(marco));
});
