// Una plática larga en un chat que cambia de tamaño: la persona sigue donde leía, también en la hoja de una
// aclaración. Y lo que el asistente escribe para sí, que es un paso más y no una respuesta.

import { comoSeVe, copiarDe } from '../../../photo/copiar.ts';
import { platicaNueva } from '../../../photo/ejemplos.ts';
import { pantalla } from '../../../photo/escena.ts';
import { enLasDos, type Marco, recorrido } from '../../../photo/marco.ts';
import { foto as dePlaticas } from '../../dudas/platicas/principal/ejemplo.ts';
import { EMPIEZA, dice as escribe, resulta, usa } from '../sesiones/comun/ejemplo.ts';
import type { SessionEvent } from '../sesiones/comun/eventos.ts';
import { comoSeLee } from './comun/bloques.ts';
import { paraCopiar } from './comun/copiar.ts';

const SALDOS =
  'Revisé la antigüedad de saldos al 31 de julio. Los saldos de más de 90 días suman lo mismo que la estimación que registró la empresa, y la diferencia contra la balanza es de centavos. ';

const CONCILIACION = `## Conciliación de bancos

Las tres cuentas cuadran con sus estados. Quedan dos partidas en tránsito:

| Cuenta | Según libros | Según banco | Diferencia |
|---|---:|---:|---:|
| Banco Uno 4521 | 184,250.00 | 184,250.00 | 0.00 |
| Banco Dos 0098 | 52,310.40 | 51,110.40 | 1,200.00 |

1. Un cheque del 30 de diciembre:
   - se cobró el 4 de enero;
   - su copia está en el legajo.
2. Una comisión que el banco regresó.`;

const FORMULA = `La diferencia sale así, por si la quieres revisar en tu hoja:

\`\`\`
=SUMAR.SI(Movimientos!C:C, "Banco Dos 0098", Movimientos!F:F)
 - SUMAR.SI(Estado!B:B, ">=" & FECHA(2026, 12, 1), Estado!D:D)
\`\`\`

> El saldo del estado de cuenta es el del 31 de diciembre.`;

const PLATICA = [
  ['¿Cómo van los saldos de clientes?', SALDOS.repeat(4)],
  ['¿Y los bancos?', CONCILIACION],
  ['¿De dónde sale la diferencia?', FORMULA],
  ['¿Y lo demás?', SALDOS.repeat(4)],
  ['Entonces, ¿qué falta?', CONCILIACION],
] as const;

const VENTANA = { ancho: 1280, alto: 840 };
const MAS_CHICA = { ancho: 1100, alto: 680 };
const MAS_BAJA = { ancho: 1280, alto: 680 };

const ID = '00000000-0000-4000-8000-000000000000';
const ACLARA = {
  nombre: 'Antigüedad de saldos',
  rubro: '510',
  nota: 'Falta el estado de cuenta de diciembre del banco.',
};
const DICHOS = Array.from({ length: 6 }, (_, i) => [
  { quien: 'tuya' as const, texto: `¿Y la cuenta ${i + 1}?` },
  {
    quien: 'suya' as const,
    texto:
      'Revisé los saldos contra la balanza y el auxiliar del mes; la diferencia es de centavos y viene del redondeo del tipo de cambio. '.repeat(
        3,
      ),
  },
]).flat();
const YA_QUEDO = `Ya quedó: **el estado de diciembre** llegó el lunes y cuadra.
- Saldo según el banco: $1,250.00
- Saldo según libros: $1,250.00`;

interface Lugar {
  abajo: boolean;
  arriba: number;
  /** El primer mensaje que se ve, y qué parte de él quedó más arriba. */
  i: number;
  parte: number;
  ancho: number;
  alto: number;
}

/** Por dónde va la lectura, cuando ya nada se mueve. */
async function dondeVa({ js, espera }: Marco, lista = 'mensajes'): Promise<Lugar> {
  const medir = () =>
    js((cual): Lugar => {
      const { scrollTop, clientHeight, scrollHeight, clientWidth, children } =
        document.getElementById(cual)!;
      const hijos = [...(children as HTMLCollectionOf<HTMLElement>)].filter(
        hijo => !hijo.matches('.espacio-final') && hijo.offsetHeight > 0,
      );
      const i = hijos.findIndex(hijo => hijo.offsetTop + hijo.offsetHeight > scrollTop + 1);
      const { offsetTop = 0, offsetHeight = 1 } = hijos[i] ?? {};
      return {
        abajo: scrollHeight - clientHeight - scrollTop <= 4,
        arriba: Math.round(scrollTop),
        i,
        parte: Math.max(0, scrollTop - offsetTop) / offsetHeight,
        ancho: clientWidth,
        alto: clientHeight,
      };
    }, lista);
  let antes = await medir();
  for (;;) {
    // Al cambiar de ancho, los párrafos largos se vuelven a partir un momento después.
    await espera(350);
    const ahora = await medir();
    if (JSON.stringify(ahora) === JSON.stringify(antes)) return ahora;
    antes = ahora;
  }
}

async function platicar({ js }: Marco) {
  await platicaNueva(js);
  await js(platica => {
    document.getElementById('saludo')!.hidden = true;
    for (const [pregunta, contesta] of platica) {
      window.agregar('tuya', pregunta);
      window.respuesta(contesta);
    }
    document.getElementById('ir-abajo')!.click();
  }, PLATICA);
}

async function larga(marco: Marco): Promise<void> {
  await platicar(marco);
  await enLasDos(marco, async sufijo => {
    await marco.js(
      `document.querySelector('.bloque-codigo').scrollIntoView({ block: 'center', behavior: 'instant' })`,
    );
    await pantalla(
      marco,
      'platica-codigo',
      'El saldo del estado de cuenta es el del 31 de diciembre.',
      sufijo,
    );
  });
}

async function guardaSuLugar(marco: Marco): Promise<void> {
  const { js, dice, foto, app } = marco;
  const agrandar = (si: boolean) => js(grande => window.agrandarChat(grande), si);
  const mostrar = (si: boolean) => js(seVe => window.mostrarChat(seVe), si);
  const { ponerTamano, ponerZoom } = app.ventana;
  const medida = (como: typeof VENTANA) => ponerTamano.call(app.ventana, como);
  const zoom = (cuanto: number) => ponerZoom.call(app.ventana, cuanto);
  const desplazar = (a: string) =>
    js(`document.getElementById('mensajes').scrollTo({ top: ${a}, behavior: 'instant' })`);
  const mismo = (a: Lugar, b: Lugar, texto: string) =>
    dice(
      !a.abajo && a.i === b.i && Math.abs(a.parte - b.parte) < 0.03,
      `${texto} (mensaje ${a.i} → ${b.i}, a ${Math.round(a.parte * 100)} % → ${Math.round(b.parte * 100)} % de él)`,
    );
  const vuelve = (a: Lugar, b: Lugar, texto: string) =>
    dice(a.i === b.i && Math.abs(a.arriba - b.arriba) <= 2, `${texto} (${a.arriba} → ${b.arriba})`);

  await platicar(marco);
  await agrandar(true);
  await desplazar('1e9');
  const grande = await dondeVa(marco);
  await foto('lugar-grande');
  await agrandar(false);
  const normal = await dondeVa(marco);
  dice(
    grande.abajo && normal.abajo && normal.ancho < grande.ancho,
    `con el chat grande y hasta abajo, al regresarlo a su tamaño sigue hasta abajo (${grande.ancho} → ${normal.ancho} px)`,
  );
  await foto('lugar-normal');
  await agrandar(true);
  dice((await dondeVa(marco)).abajo, 'y al agrandarlo otra vez, también');
  await agrandar(false);
  await dondeVa(marco);

  const TERCERA = `[...document.querySelectorAll('#mensajes .burbuja.suya')].at(-3)`;
  await desplazar(`${TERCERA}.offsetTop + ${TERCERA}.offsetHeight * 0.4`);
  const leyendo = await dondeVa(marco);
  await agrandar(true);
  mismo(
    leyendo,
    await dondeVa(marco),
    'leyendo a la mitad de una respuesta, al agrandarlo sigue en ella y en la misma parte',
  );
  await agrandar(false);
  vuelve(leyendo, await dondeVa(marco), 'y al regresarlo, vuelve a donde estaba');
  await medida(MAS_CHICA);
  const chica = await dondeVa(marco);
  mismo(
    leyendo,
    chica,
    `con la ventana más chica (${chica.ancho} × ${chica.alto}), sigue en la misma respuesta`,
  );
  await medida(VENTANA);
  mismo(leyendo, await dondeVa(marco), 'y con la ventana de nuevo grande, también');
  await zoom(1.4);
  mismo(leyendo, await dondeVa(marco), 'con zoom, también');
  await zoom(app.letra().factor);
  const antes = await dondeVa(marco);
  await mostrar(false);
  await js('fotografo.esperarPintado()');
  await mostrar(true);
  vuelve(
    antes,
    await dondeVa(marco),
    'al ocultar el asistente y volverlo a abrir, sigue donde estaba',
  );

  await desplazar('1e9');
  await dondeVa(marco);
  await medida(MAS_CHICA);
  dice((await dondeVa(marco)).abajo, 'hasta abajo y con la ventana más chica, sigue hasta abajo');
  await medida(VENTANA);
  dice((await dondeVa(marco)).abajo, 'y con la ventana de nuevo grande, también');

  await desplazar('0');
  await mostrar(false);
  await js('fotografo.esperarPintado()');
  await js(() => {
    window.mostrarChat(true);
    window.subirHastaArriba(window.agregar('tuya', 'Haz el papel “Arqueo de caja” del rubro 500.'));
  });
  await dondeVa(marco);
  const distancia = await js<number>(`Math.round(
    [...document.querySelectorAll('#mensajes .burbuja.tuya')].at(-1).getBoundingClientRect().top
    - document.getElementById('mensajes').getBoundingClientRect().top)`);
  dice(
    Math.abs(distancia - 16) <= 2,
    `un papel pedido con el asistente oculto: al abrirse, tu mensaje queda arriba (${distancia} px)`,
  );
}

async function aclaracion(marco: Marco): Promise<void> {
  const { js, app, dice, crearDice, pon, panel, hasta, foto } = marco;
  const hace = new Date(Date.now() - 25 * 60_000).toISOString();
  const entrada = { id: ID, rubro: ACLARA.rubro, papel: ACLARA.nombre, nota: ACLARA.nota };
  pon(dePlaticas, {
    platica: {
      entrada: { ...entrada, creada: hace, usada: hace, estado: 'abierta' },
      dichos: DICHOS,
    },
  });
  await panel();
  await js(papel => window.platicar({ papel }), ACLARA);
  await hasta(`document.querySelectorAll('#aclaracion-mensajes .burbuja').length === 12`);
  const antes = await dondeVa(marco, 'aclaracion-mensajes');
  await app.ventana.ponerTamano(MAS_BAJA);
  const despues = await dondeVa(marco, 'aclaracion-mensajes');
  dice(
    antes.abajo && despues.abajo && despues.alto < antes.alto,
    `la hoja de una aclaración, hasta abajo, sigue hasta abajo con la ventana más baja (${antes.alto} → ${despues.alto} px)`,
  );
  await app.ventana.ponerTamano(VENTANA);

  await js(
    (id, texto) => {
      const content = [{ type: 'text', text: texto }];
      window.escucharPlatica({ id, ev: { type: 'assistant', message: { content } } });
      window.escucharPlatica({ id, ev: { type: 'result' } });
    },
    ID,
    YA_QUEDO,
  );
  await hasta(`document.querySelectorAll('#aclaracion-mensajes .burbuja').length === 13`);
  const ultima = `[...document.querySelectorAll('#aclaracion-mensajes .burbuja.suya')].at(-1)`;
  const copia = await copiarDe(marco, ultima);
  const esperada = paraCopiar(comoSeLee(YA_QUEDO));
  crearDice('copiar')(
    copia.texto === esperada.texto &&
      copia.html === esperada.html &&
      (await comoSeVe(marco, ultima, copia.html)),
    'en la hoja de una aclaración, la respuesta en texto y con formato (su negrita y su lista), como se ve',
  );
  await foto('lugar-aclaracion');
  await marco.clicEn('#aclaracion-cerrar');
}

/** Los eventos llegan por pedazos, como los manda una conversación. */
const pedazo = (event: Record<string, unknown>): SessionEvent => ({ type: 'stream_event', event });
const empiezaTexto = pedazo({ type: 'content_block_start', content_block: { type: 'text' } });
const texto = (text: string, stop_reason?: 'end_turn'): SessionEvent[] => [
  empiezaTexto,
  pedazo({ type: 'content_block_delta', delta: { type: 'text_delta', text } }),
  escribe(text),
  ...(stop_reason ? [pedazo({ type: 'message_delta', delta: { stop_reason } })] : []),
];
const herramienta = (name: string, input: object): SessionEvent[] => [
  pedazo({ type: 'content_block_start', content_block: { type: 'tool_use', name } }),
  usa(name, input),
  pedazo({ type: 'message_delta', delta: { stop_reason: 'tool_use' } }),
  resulta(name),
];

const TRABAJANDO: SessionEvent[] = [
  EMPIEZA,
  ...texto(
    "Do the two things in parallel: fix the ficha right away, and before launching the redactor, locate the team's 2025 withholdings paper so I can point it out.",
  ),
  ...herramienta('mcp__plugin_varemo_reglas__reglas_sistema', { apartado: 'C' }),
  ...herramienta('Glob', { pattern: '**/*etenciones*' }),
  ...texto(
    'Encontré en el legajo el papel de retenciones de 2025. Reviso sus hojas para dárselo al redactor como ejemplo.',
  ),
  ...herramienta('Bash', {
    command: 'ls',
    description: 'Revisando las hojas del papel de retenciones de 2025',
  }),
  ...herramienta('Agent', {
    subagent_type: 'redactor',
    description: 'Redactor: instructivo de retenciones',
    prompt: '…',
  }),
  empiezaTexto,
];
const PASOS = [
  'Planeando lo que sigue',
  'Consultando las reglas',
  'Buscando archivos',
  'Encontré en el legajo el papel de retenciones de 2025. Reviso sus hojas para dárselo al redactor como ejemplo.',
  'Revisando las hojas del papel de retenciones de 2025',
  'Encarga a otro asistente: Redactor: instructivo de retenciones',
];

async function notasEntrePasos(marco: Marco): Promise<void> {
  const { js, crearDice, hasta, foto } = marco;
  const dice = crearDice('notas');
  const cuenta = (eventos: SessionEvent[]) =>
    js(lista => {
      for (const ev of lista) window.alEventoChat(ev);
    }, eventos);
  const respuestas = `document.querySelectorAll('#mensajes .burbuja.suya:not(#saludo)').length`;
  await platicaNueva(js);
  await js(() => {
    document.getElementById('saludo')!.hidden = true;
    window.subirHastaArriba(
      window.agregar('tuya', 'Lanza al redactor del instructivo de retenciones.'),
    );
  });
  await cuenta(TRABAJANDO);
  await marco.clicEn('.pasos-cabeza');
  const [pasos, estado, burbujas] = await js<[string[], string, number]>(
    `[[...document.querySelectorAll('.pasos .paso')].map(paso => paso.textContent),
      document.getElementById('texto-estado').textContent, ${respuestas}]`,
  );
  dice(
    pasos.join() === PASOS.join() && burbujas === 0,
    `lo que escribe para sí es un paso más, en español: ${pasos.join(' · ')}`,
  );
  dice(estado === 'Escribiendo…', `mientras escribe, la cabeza lo dice: ${estado}`);
  await foto('notas-trabajando');
  await cuenta([
    ...texto(
      'Lancé al redactor del instructivo de retenciones, con el papel de 2025 del equipo como ejemplo. Cuando termine, el instructivo pasa por su prueba desde cero y el asistente revisor; te aviso con el resultado.',
      'end_turn',
    ),
    { type: 'result', subtype: 'success' },
  ]);
  dice(await hasta(`${respuestas} === 1`), 'y lo que contesta, un mensaje');
  await js(`document.getElementById('mensajes').scrollTo({ top: 0, behavior: 'instant' })`);
  await foto('notas-respuesta');
}

export const lugar = recorrido({ nombre: 'lugar' }, async marco => {
  const { app, parte } = marco;
  try {
    await parte('una plática larga', () => larga(marco));
    await parte('el chat', () => guardaSuLugar(marco));
    await parte('la aclaración', () => aclaracion(marco));
    await parte('las notas', () => notasEntrePasos(marco));
  } finally {
    // El tamaño y el zoom son de la ventana: la página recién cargada los heredaría.
    await app.ventana.ponerTamano(VENTANA);
    await app.ventana.ponerZoom(app.letra().factor);
  }
});
