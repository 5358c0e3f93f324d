// Volver a una auditoría: lo platicado, el asistente que siguió por detrás y cambiar a otra mientras trabaja. Y cuánto
// lleva su preparación, sus pausas y lo que tardó.

import { AVANCE_QUIETO, PANEL, recienDadaDeAlta } from '../../../photo/ejemplo_panel.ts';
import { DEL_DESPACHO, EMPRESA, platicaNueva, senaDe } from '../../../photo/ejemplos.ts';
import { conLateral } from '../../../photo/escena.ts';
import { limiteDeEjemplo } from '../../../photo/limite.ts';
import { enLasDos, type Marco, recorrido } from '../../../photo/marco.ts';
import type { Preparacion } from '../../cimientos/panel/comun/avance.ts';
import type { VisorRecord } from '../../cimientos/panel/comun/registro.ts';
import { ACABA, dice as contesta, EMPIEZA, SESION_NUEVA, usa } from './comun/ejemplo.ts';
import type { SessionEvent } from './comun/eventos.ts';
import type { Conversacion, MensajePorMandar } from './comun/registros.ts';
import { foto as deSesiones } from './principal/ejemplo.ts';

const MINUTO = 60_000;
const igual = (a: unknown, b: unknown) => JSON.stringify(a) === JSON.stringify(b);
const hace = (minutos: number) => Date.now() - minutos * MINUTO;
const iso = (t: number) => new Date(t).toISOString();
const hoy = () => new Date().setHours(0, 0, 0, 0);
/** De hoy, aunque acabe de empezar el día. */
const deHoy = (minutos: number) => iso(Math.max(hace(minutos), hoy() + MINUTO));
const deAyer = (minuto: number) => {
  const ayer = new Date(hoy());
  ayer.setDate(ayer.getDate() - 1);
  ayer.setHours(17, minuto);
  return ayer.toISOString();
};

const TARJETA = PANEL.preguntas![0]!;

const platicado = (): Conversacion => ({
  ...SESION_NUEVA,
  preguntas: [TARJETA],
  chat: [
    { t: deAyer(5), quien: 'persona', texto: 'Prepara la auditoría.' },
    {
      t: deAyer(8),
      quien: 'asistente',
      texto: 'Empiezo con el legajo del año pasado y las carpetas. Te aviso lo que encuentre.',
    },
    {
      t: deHoy(70),
      quien: 'persona',
      texto: '¿Qué materialidad recomiendas?',
      adjuntos: ['Balanza 2025.xlsx'],
    },
    {
      t: deHoy(66),
      quien: 'asistente',
      texto:
        'Recomiendo una **materialidad global de $3.9 millones** (el 1 % de los ingresos) y una de ejecución de $2.9 millones.\n\nLos riesgos significativos del año: el reconocimiento de ingresos y las partes relacionadas.',
    },
    { t: deHoy(65), quien: 'tarjeta', id: TARJETA.id },
  ],
});

const MAPA = 'Mapa del rubro 500';
const SUYA = { task_id: 'a_mapa', task_type: 'local_agent', description: MAPA };
const sistema = (subtype: string, datos: object): SessionEvent => ({
  type: 'system',
  subtype,
  ...datos,
});

const TERMINA_EL_MAPA = [
  sistema('task_notification', { ...SUYA, status: 'completed' }),
  sistema('background_tasks_changed', { tasks: [] }),
];

function siguePorDetras(): Conversacion {
  const empezo = hace(12);
  const pasos: [SessionEvent, t: number][] = [
    [EMPIEZA, empezo],
    [
      contesta(
        'Empiezo: reviso el legajo del año pasado y lanzo los mapas de los rubros. Te aviso lo que encuentre.',
      ),
      empezo + 1000,
    ],
    [usa('Agent', { description: MAPA, run_in_background: true }, 'mapa'), empezo + 2000],
    [
      sistema('task_started', { ...SUYA, tool_use_id: 'mapa', is_backgrounded: true }),
      empezo + 2500,
    ],
    [sistema('background_tasks_changed', { tasks: [SUYA] }), empezo + 2600],
    [
      { ...usa('Read', { file_path: '/x/Balanza 2025.xlsx' }), parent_tool_use_id: 'mapa' },
      hace(1),
    ],
    [usa('Grep'), hace(0.5)],
  ];
  return {
    ...SESION_NUEVA,
    retomada: true,
    ocupada: true,
    aparte: 1,
    chat: [{ t: iso(hace(15)), quien: 'persona', texto: 'Prepara la auditoría.' }],
    eventos: pasos.map(([evento, varemo_t]) => ({ ...evento, varemo_t })),
  };
}

/** Lo que contesta su sesión al abrirla, en un chat que apenas saluda. */
async function volver({ js, pon, panel }: Marco, conversacion: Conversacion): Promise<void> {
  await panel({ avance: AVANCE_QUIETO, corridas: [], preguntas: [] });
  pon(deSesiones, { conversacion });
  await platicaNueva(js);
}

async function loPlaticado(marco: Marco): Promise<void> {
  const { js, dice, revisa, foto } = marco;
  await volver(marco, platicado());
  const visto = await js(() => {
    const mensajes = document.querySelector('#mensajes')!;
    const textos = (cual: string) =>
      [...mensajes.querySelectorAll(cual)].map(uno => uno.textContent!.trim());
    const saludo = document.querySelector('#saludo')!;
    return {
      dias: textos('.chat-fecha'),
      tuyas: textos('.burbuja.tuya').length,
      suyas: textos('.burbuja.suya').length,
      tarjetas: textos('.pregunta').length,
      archivos: textos('.adjunto'),
      saludo: saludo.textContent!,
      alFinal:
        [...mensajes.children].filter(uno => !uno.matches('.espacio-final')).at(-1) === saludo,
    };
  });
  dice(
    igual(visto.dias, ['Ayer', 'Hoy']) &&
      visto.tuyas === 2 &&
      visto.suyas === 3 &&
      visto.tarjetas === 1 &&
      igual(visto.archivos, ['Balanza 2025.xlsx']) &&
      visto.saludo.startsWith(`Hola de nuevo. Estás en ${EMPRESA}, ejercicio `) &&
      visto.saludo.includes('. Arriba está lo que ya platicamos') &&
      visto.alFinal,
    `al volver, lo platicado con sus días y su tarjeta, y el saludo al final: ${JSON.stringify(visto)}`,
  );
  await revisa('la conversación guardada');
  await foto('m2-chat-guardado-abajo');
  await js(() => document.querySelector('#mensajes')!.scrollTo({ top: 0, behavior: 'instant' }));
  await foto('m2-chat-guardado');
}

async function porDetras(marco: Marco): Promise<void> {
  const { js, dice, hasta, lee, foto } = marco;
  await volver(marco, siguePorDetras());
  // «Ahora» se pone al día un momento después.
  await hasta(
    `document.querySelector('#tarjeta-ahora').textContent.includes(${JSON.stringify(MAPA)})`,
    5000,
  );
  const ahora = (await lee('#tarjeta-ahora'))?.texto;
  const visto = await js(() => {
    const seVen = (cual: string) =>
      [...document.querySelectorAll(`#mensajes ${cual}`)].filter(uno => uno.checkVisibility());
    return {
      estado: document.querySelector('#texto-estado')!.textContent,
      pasos: seVen('.pasos .paso').map(uno => uno.textContent!),
      tuyas: seVen('.burbuja.tuya').length,
      suyas: seVen('.burbuja.suya').length,
      cabeza: seVen('.pasos-cabeza')[0]?.textContent?.trim(),
    };
  });
  dice(
    visto.estado === 'Trabajando…' &&
      visto.pasos.length >= 2 &&
      visto.pasos.filter(paso => paso.includes('Empiezo: reviso el legajo')).length === 1 &&
      visto.tuyas === 1 &&
      visto.suyas === 0 &&
      visto.cabeza?.includes('lleva 12 min') &&
      ahora?.includes(`Un asistente: ${MAPA}`),
    `si siguió por detrás, se ve por dónde va, sin repetir nada: ${JSON.stringify(visto)} · ${ahora?.slice(0, 160)}`,
  );
  await js(() => document.querySelector('#tarjeta-ahora')!.scrollIntoView({ block: 'end' }));
  await foto('m2-chat-retomado');
  await js(() => document.querySelector('#visor')!.scrollTo(0, 0));
}

const AQUI = { trabaja: true, aqui: EMPRESA, gb: 8, maximo: 1 };
const [, DETRAS, OTRA] = DEL_DESPACHO;

/** Dejar una auditoría cuyo asistente trabaja, con y sin lugar para otra por detrás. */
async function cambiar(marco: Marco): Promise<void> {
  const { js, pon, dice, lee, clicEn, revisa, foto } = marco;
  const quedarse = async (a: string, nombre: string) => {
    await clicEn(`#auditorias [data-trabajo="${a}"]`);
    const aviso = await lee('#aviso-cambiar');
    await revisa(`el aviso al cambiar de auditoría: ${nombre}`);
    await foto(nombre);
    await clicEn('#cambiar-quedarme');
    const [seVe, actual] = await js(() => [
      document.querySelector('#aviso-cambiar')!.checkVisibility(),
      document.querySelector<HTMLElement>('#auditorias .actual')?.dataset.trabajo,
    ]);
    dice(!seVe && actual === senaDe(DEL_DESPACHO[0]!), '“Quedarme” lo cierra y sigue en la misma');
    return aviso;
  };
  await enLasDos(marco, sufijo =>
    conLateral(marco, async () => {
      pon(deSesiones, { antes: { ...AQUI, lleno: false, detras: [] } });
      const cabe = await quedarse(senaDe(DETRAS!), `m2-aviso-cambiar${sufijo}`);
      dice(
        cabe?.seVe &&
          cabe.texto.includes(
            `¿Cambiar de auditoría? El asistente sigue trabajando en ${EMPRESA} Si cambias, sigue por detrás y al volver lo ves donde iba.`,
          ) &&
          igual(cabe.botones, [
            ['Quedarme', ''],
            ['Cambiar', 'principal'],
          ]),
        `al cambiar mientras trabaja, se dice que sigue por detrás: ${JSON.stringify(cabe)}`,
      );
      pon(deSesiones, { antes: { ...AQUI, lleno: true, detras: [DETRAS!.empresa] } });
      const lleno = await quedarse(senaDe(OTRA!), `m2-aviso-cambiar-lleno${sufijo}`);
      dice(
        lleno?.seVe &&
          [
            '¿Detener el asistente y cambiar?',
            `por detrás ya trabaja el de ${DETRAS!.empresa}`,
            'cabe una auditoría trabajando por detrás',
            'se detiene: lo que ya escribió se queda',
          ].every(texto => lleno.texto.includes(texto)) &&
          igual(lleno.botones, [
            ['Detener y cambiar', ''],
            ['Quedarme', 'principal'],
          ]),
        `y si ya no cabe otra, que ésta se detiene; lo principal es quedarse: ${JSON.stringify(lleno)}`,
      );
    }),
  );
}

const FALTA = 'Falta: la carpeta de entregas aprobadas y el mapa del rubro 3000';
const EN_CURSO = (): Preparacion => ({
  estado: 'en_curso',
  inicio: iso(hace(270)),
  desde: iso(hace(20)),
});

async function laPreparacion(marco: Marco): Promise<void> {
  const { js, dice, panel, clicEn, lee, revisa, foto } = marco;
  const cuenta = (...eventos: SessionEvent[]) =>
    js(lista => {
      for (const ev of lista) window.alEventoChat(ev);
    }, eventos);
  const preparar = async (preparacion: Preparacion, mas: Partial<VisorRecord> = {}) => {
    await panel({ ...recienDadaDeAlta(preparacion), ...mas });
    return js(() => {
      const dicho = (id: string) => {
        const elemento = document.querySelector(`#${id}`);
        return elemento?.checkVisibility() ? elemento.textContent!.trim() : null;
      };
      const caja = (id: string) => document.querySelector(id)!.getBoundingClientRect();
      return {
        titulo: dicho('preparar-titulo'),
        lleva: dicho('preparar-tiempo'),
        horas: dicho('preparar-horas'),
        pausa: dicho('preparar-pausa'),
        seguir: dicho('preparar-seguir'),
        nota: [...document.querySelectorAll('#preparar-texto > .renglon-nota > strong')]
          .map(una => una.textContent)
          .join(),
        separada: Math.round(caja('#preparar-tiempo').top - caja('#preparar-texto').bottom),
      };
    });
  };

  const corre = await preparar(
    {
      ...EN_CURSO(),
      nota: 'Falta: la balanza del año para revisar el alcance. En curso: los mapas de los rubros. Después: el anclaje del ejercicio.',
    },
    {
      prepMedidas: [
        { tardo_min: 270, legajo_mb: 1200 },
        { tardo_min: 360, legajo_mb: 1500 },
      ],
      prepLegajoMb: 1300,
    },
  );
  dice(
    corre.nota === 'Falta:,En curso:,Después:' &&
      corre.lleva?.startsWith('Lleva 4 h 30 min · desde ') &&
      corre.separada >= 6 &&
      [
        'varias horas',
        'Sólo es así al darla de alta',
        'Con legajos parecidos, en esta compu tardó de 4 h 30 min a 6 h.',
      ].every(texto => corre.horas?.includes(texto)) &&
      corre.pausa === null,
    `la preparación dice en renglones aparte qué falta, qué va y qué sigue; cuánto lleva, y cuánto tardan las parecidas: ${JSON.stringify(corre)}`,
  );
  const recuadro = await js(() => {
    const explica = document.querySelector('#preparar-horas')!;
    const { backgroundColor, borderRadius, paddingLeft, boxShadow } = getComputedStyle(explica);
    const [lleva, suya] = [document.querySelector('#preparar-tiempo')!, explica].map(uno =>
      uno.getBoundingClientRect(),
    );
    return {
      fondo: backgroundColor !== 'rgba(0, 0, 0, 0)',
      orilla: boxShadow.includes('inset'),
      curva: Number.parseFloat(borderRadius),
      relleno: Number.parseFloat(paddingLeft),
      abajo: Math.round(suya!.top - lleva!.bottom),
    };
  });
  dice(
    recuadro.fondo &&
      recuadro.orilla &&
      recuadro.curva >= 14 &&
      recuadro.relleno >= 12 &&
      recuadro.abajo >= 4,
    `lo que explica la preparación, en su recuadro gris, redondeado y con su relleno, debajo de “Lleva…” (${JSON.stringify(recuadro)})`,
  );
  await revisa('preparando la auditoría, cuánto lleva');
  await foto('m2-preparar-lleva');

  await cuenta(...TERMINA_EL_MAPA, ACABA);
  const porLimite = await preparar({
    ...EN_CURSO(),
    nota: 'En pausa por el límite: los mapas de los rubros 500 y 1500 quedaron a medias.',
    pausa: { por: 'limite', desde: iso(hace(5)), sigue: Math.round(hace(-100) / 1000) },
  });
  dice(
    /^En pausa por tu límite de Claude\.? ?Sigue sola (hoy|mañana) a las? .+, cuando se renueve\.$/.test(
      porLimite.pausa ?? '',
    ) &&
      porLimite.horas === null &&
      porLimite.seguir === null,
    `la que detuvo el límite sigue sola, y dice a qué hora: ${porLimite.pausa}`,
  );
  await js(suyo => window.pintarLimites(suyo), limiteDeEjemplo(64, 91));
  const limite = await lee('#limites-resumen');
  dice(
    limite?.texto === '91 % de tus 5 horas',
    `y su límite, plegado, dice cuánto va: ${limite?.texto}`,
  );
  await foto('m2-preparar-pausa-limite');

  const porPersona = await preparar({
    ...EN_CURSO(),
    nota: 'En pausa: la pediste tú.',
    pausa: { por: 'persona', desde: iso(hace(5)) },
  });
  dice(
    /^En pausa\.? ?La pausaste tú: sigue cuando se lo pidas\.$/.test(porPersona.pausa ?? '') &&
      porPersona.seguir === 'Seguir con la preparación',
    `la que pausó la persona trae con qué seguir: ${porPersona.pausa}`,
  );
  await revisa('la preparación en pausa, con su botón');
  await foto('m2-preparar-pausa-persona');
  await clicEn('#preparar-seguir');
  await clicEn('#visor-preparar .pregunta-quita .boton-acento');
  const mandados = (await js('mandadosEnFoto')) as MensajePorMandar[];
  dice(
    mandados.length === 1 &&
      mandados[0]!.visible === 'Sigue con la preparación donde quedó.' &&
      mandados[0]!.texto?.includes('quita la pausa'),
    `seguir se le pide una vez al asistente (${mandados.map(({ visible }) => visible).join(' · ')})`,
  );
  await cuenta(ACABA);

  const lista = await preparar({ estado: 'lista', inicio: iso(hace(270)), tardo_min: 372 });
  dice(
    lista.lleva === 'Tardó 6 h 12 min' && lista.titulo === 'La auditoría está preparada',
    `al terminar, lo que tardó: ${lista.titulo} · ${lista.lleva}`,
  );
  await foto('m2-preparar-tardo');

  // Con papeles ya en marcha.
  await panel({
    avance: { ...AVANCE_QUIETO, preparacion: { ...EN_CURSO(), nota: FALTA } },
  });
  await js(() => document.querySelector('#visor')!.scrollTo(0, 0));
  await foto('m2-avance-arriba');
  await clicEn('#aviso-preparacion .aviso-cabeza');
  await js(() => document.querySelector('#aviso-preparacion')!.scrollIntoView());
  const aviso = await lee('#aviso-preparacion');
  const orden = await js(() =>
    [...document.querySelector('#aviso-preparacion')!.parentElement!.children]
      .filter(uno => uno.checkVisibility())
      .map(uno => uno.id || uno.className),
  );
  dice(
    orden[orden.indexOf('aviso-preparacion') + 1] === 'visor-tarjetas' &&
      aviso?.texto.includes('Lleva 4 h 30 min') &&
      aviso.texto.includes(FALTA) &&
      !(await lee('#revisar-nuevo'))?.seVe,
    `con papeles y la preparación sin cerrar, se dice arriba de su avance: ${orden.slice(0, 6).join(' › ')} · ${aviso?.texto}`,
  );
  await foto('preparacion-en-curso');
}

export const alVolver = recorrido({ nombre: 'volver', etiqueta: 'm2' }, async marco => {
  await marco.parte('lo platicado', () => loPlaticado(marco));
  await marco.parte('el que sigue por detrás', () => porDetras(marco));
  await marco.parte('cambiar de auditoría', () => cambiar(marco));
  await marco.parte('la preparación', () => laPreparacion(marco));
});
