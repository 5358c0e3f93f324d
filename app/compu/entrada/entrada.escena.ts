// Lo que ve quien abre la aplicación antes de tener auditorías: cómo abre la ventana, la bienvenida, su
// cuenta de Claude y las leyes.

import { pantalla } from '../../../photo/escena.ts';
import { enLasDos, type Marco, recorrido } from '../../../photo/marco.ts';
import type { ClaudeCodeStatus } from '../../asistente/sesiones/comun/cuenta_lista.ts';
import { fondoDelCielo } from '../../cimientos/marco/comun/cielo.ts';
import { foto as deLaNube } from '../../cimientos/nube/principal/ejemplo.ts';
import { foto as deClaude } from '../claude/principal/ejemplo.ts';
import { foto as deLaGuia } from '../guia/principal/ejemplo.ts';

const CONECTADA: ClaudeCodeStatus = {
  instalado: true,
  version: '2.1.300 (Claude Code)',
  conectado: true,
  metodo: 'claude.ai',
  plan: 'max',
  cuenta: 'foto-guia',
};
const SIN_CUENTA: ClaudeCodeStatus = {
  ...CONECTADA,
  conectado: false,
  metodo: null,
  plan: null,
  cuenta: null,
};
const ESTADOS = ['ciudad-de-mexico', 'jalisco', 'nuevo-leon'];
const CODIGOS = [
  ['abc', 'no está completo', 'un código a medias: lo dice y no lo manda'],
  [
    ...(['abc#def', 'vuelve a picar'] as const),
    'un código entero sin una entrada esperando: que se vuelva a picar “Entrar con Anthropic”',
  ],
  [
    ...(['', 'Primero copia'] as const),
    'con la casilla vacía y nada copiado (en las fotos no se lee el portapapeles): que primero se copie',
  ],
] as const;

/** Su tamaño de letra, y cuándo y con qué color se enseña. */
async function laVentana({ app, js, espera, crearDice }: Marco): Promise<void> {
  const { tamano, factor } = app.letra();
  const zoom = await js<number>('devicePixelRatio');
  crearDice('letra')(
    Math.abs(zoom - factor) < 0.001,
    `las fotos, con el tamaño de letra de siempre (${tamano}, ${Math.round(factor * 100)} %)`,
  );
  if (app.plataforma === 'win32') return;
  for (let vez = 0; vez < 150 && !app.lista(); vez++) await espera(100);
  const cielo = fondoDelCielo(app.hora).toUpperCase();
  crearDice('ventana')(
    app.lista() && !app.ventana.visible && app.ventana.opciones.fondo.toUpperCase() === cielo,
    `se enseña hasta que la página ya se pintó (ready-to-show) y su fondo mientras tanto es el del cielo a esa hora (${cielo})`,
  );
}

/** La cuenta de Claude con ese estado, ya pintada. */
async function conexion({ js, hasta }: Marco, estado: ClaudeCodeStatus, dice: string) {
  deClaude.estado = estado;
  await js("mostrar('conexion')");
  await hasta(`fotografo.seLeeAhi(${JSON.stringify(dice)})`);
}

/** Lo primero que se ve: una sola pastilla, en medio. */
async function abriendo({ js, foto, crearDice }: Marco): Promise<void> {
  const visto = await js(() => {
    window.mostrar('abriendo');
    const vista = document.querySelector('#vista-abriendo')!;
    const nota = vista.querySelector('.abriendo-nota')!;
    const { left, width } = nota.getBoundingClientRect();
    return {
      texto: nota.textContent!.trim(),
      ruedas: vista.querySelectorAll('.abriendo-circulo').length,
      gira: vista.getAnimations({ subtree: true }).length > 0,
      quieta: matchMedia('(prefers-reduced-motion: reduce)').matches,
      ladeada: Math.round(Math.abs(left + width / 2 - innerWidth / 2)),
      // Nada que luego cambie.
      deMas:
        vista.querySelectorAll('button, h1, .vista-tarjeta').length +
        Number(document.querySelector('#ver-lateral')!.checkVisibility()),
    };
  });
  crearDice('win14')(
    visto.texto === 'Abriendo Varemo…' &&
      visto.ruedas === 1 &&
      (visto.gira || visto.quieta) &&
      visto.deMas === 0 &&
      visto.ladeada <= 2,
    `al abrir, «Abriendo Varemo…» en medio y con una sola rueda (${JSON.stringify(visto)})`,
  );
  await foto('win14-abriendo');
}

async function lasLeyes({ js, foto, crearDice }: Marco): Promise<void> {
  await js('varemo.leyes().then(pintarLeyes)');
  const elegidos = (estados: 'todos' | string[]) =>
    js(suyos => {
      window.primeraLeyes.estados = suyos;
      window.pintarOpcionesLeyes();
      window.mostrar('leyes');
    }, estados);
  await elegidos('todos');
  await foto('leyes');
  await elegidos(ESTADOS);
  await foto('leyes-estados');
  const opciones = await js(() =>
    [...document.querySelectorAll<HTMLElement>('#leyes-opciones > *')].map(
      una => una.dataset.valor,
    ),
  );
  crearDice('leyes')(
    opciones.join() === 'fiscal,completo',
    'las leyes federales fiscales y laborales ya no se apagan: la primera vez sólo se elige si con jurisprudencia y de qué estados',
  );
}

/** Con un plan personal se confirma lo de los datos de los clientes: primero se abre su página, luego se dice. */
async function losDatos({ clicEn, foto, hasta, dice }: Marco): Promise<void> {
  const boton = '#conexion-datos > button';
  const seVe = (texto: string) =>
    hasta(`(boton => boton.checkVisibility() && boton.textContent === '${texto}')
      (document.querySelector('${boton}'))`);
  dice(await seVe('Abrir Privacidad'), 'con un plan personal, «Abrir Privacidad»');
  await clicEn(boton);
  dice(await seVe('Ya lo apagué'), 'al abrirla, el mismo botón dice «Ya lo apagué»');
  await foto('conexion-abrio');
  await clicEn(boton);
  dice(
    await hasta(`!document.querySelector('${boton}').checkVisibility() &&
      !document.querySelector('#conexion-continuar').ariaDisabled`),
    '«Ya lo apagué» lo anota, y ya se puede continuar',
  );
  await foto('conexion-confirmada');
}

async function enWindows(marco: Marco): Promise<void> {
  const { js, clicEn, foto, hasta, dice, lee } = marco;
  await conexion(marco, { instalado: false, linux: false }, 'Preparar');
  const falta = await lee('#conexion-claude');
  dice(
    falta?.botones.join() === 'Preparar,principal' &&
      falta.texto.includes('Linux') &&
      falta.texto.includes('10 minutos') &&
      !(await lee('#conexion-cuenta > button'))?.seVe,
    `en Windows con Linux sin preparar: «Preparar» y que se prepara una vez, en unos 10 minutos (${falta?.texto})`,
  );
  const porQue = await lee('#conexion-falta');
  dice(
    porQue?.texto.includes('prepara tu compu') &&
      porQue.texto.includes('copias de las auditorías') &&
      !(await lee('#conexion-sin-cuenta'))?.seVe,
    `y que de ahí también llegan las copias, sin otra salida que no las traería (${porQue?.texto})`,
  );
  await foto('conexion-preparar');

  const entrar = marco.crearDice('entrar');
  await conexion(marco, SIN_CUENTA, 'Entrar con Anthropic');
  await js('esperarEntrada(true)');
  const caja = await lee('#conexion-codigo');
  const cuenta = await lee('#conexion-cuenta .conexion-detalle');
  const pista = await js(
    () => document.querySelector<HTMLInputElement>('#conexion-codigo-campo')!.placeholder,
  );
  entrar(
    caja?.seVe &&
      cuenta?.texto.includes('se conecta solo') &&
      caja.texto.includes('código') &&
      pista === 'Pega aquí el código' &&
      caja.botones.map(([texto]) => texto).join() === 'Conectar,Abrir la página otra vez',
    'en Windows, mientras espera: que se conecta sola y, si la página da un código, la casilla para pegarlo',
  );
  await foto('conexion-codigo');
  for (const [codigo, nota, dicho] of CODIGOS) {
    await js(suyo => {
      document.querySelector<HTMLInputElement>('#conexion-codigo-campo')!.value = suyo;
    }, codigo);
    await clicEn('#conexion-codigo-forma button');
    entrar(
      await hasta(
        `document.querySelector('#conexion-codigo-nota').textContent.includes('${nota}')`,
      ),
      dicho,
    );
  }
  await js('preguntarPorOtroAparato()');
  await foto('conexion-otro-aparato');
}

export const entrada = recorrido(
  { nombre: 'entrada', etiqueta: 'conexion', sinAuditoria: true },
  async marco => {
    const { js, pon } = marco;
    await laVentana(marco);
    await abriendo(marco);
    pon(deClaude, { estado: null, privacidad: {} });
    pon(deLaGuia, { momento: null });
    // Quien no ve las copias de nadie: sin auditorías, no hay más a dónde ir.
    pon(deLaNube, { cuenta: 'sin-nube' });
    await enLasDos(marco, async sufijo => {
      await js("mostrar('asistente')");
      const vacia = 'Cuando des de alta una auditoría, aquí platicamos de ella.';
      await pantalla(marco, 'inicio', vacia, sufijo);
      await js("mostrar('bienvenida')");
      const paraQuien = (await marco.lee('#vista-bienvenida .pastilla'))?.texto;
      marco.dice(paraQuien === 'Para despachos de auditoría', `dice para quién es (${paraQuien})`);
      await pantalla(marco, 'bienvenida', 'hechos por un asistente especializado', sufijo);
      await conexion(marco, CONECTADA, 'Abrir Privacidad');
      await pantalla(marco, 'conexion', 'confirma lo de los datos', sufijo);
    });
    await lasLeyes(marco);
    await conexion(marco, CONECTADA, 'Abrir Privacidad');
    await losDatos(marco);
    await enWindows(marco);
  },
);
