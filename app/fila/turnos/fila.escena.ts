// Los papeles que esperan memoria libre: cuándo se avisa, qué cerrar en cada sistema y la compu de 8 GB. Y lo que la
// fila pregunta sin la corriente o sin el internet de siempre.
import { mkdtemp } from 'node:fs/promises';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { PANEL } from '../../../photo/ejemplo_panel.ts';
import { enHoja, enLasDos, pantalla } from '../../../photo/escena.ts';
import { type Marco, recorrido } from '../../../photo/marco.ts';
import { quitarDeFoto } from '../../../photo/utiles.ts';
import type { Corrida } from '../../cimientos/panel/comun/avance.ts';
import { preguntaEnergia } from './comun/energia.ts';
import { esperanMemoria, paraElVisor, type paraLaNotificacion } from './comun/memoria/espera.ts';
import { crearAbiertas } from './principal/abiertas/leer.ts';
import { foto as deLaFila } from './principal/ejemplo.ts';
import { crearMemoria } from './principal/memoria.ts';

const MINUTO = 60_000;
const AHORA = Date.now();
const ESPERA = 'esperando memoria libre: hay mucho abierto en esta compu';
const ARQUEO = { rubro: '500', papel: 'Arqueo de caja' };
const APPS = [
  { nombre: 'Google Chrome', bytes: 0, tamano: '2.1 GB' },
  { nombre: 'Microsoft Excel', bytes: 0, tamano: '1.2 GB' },
  { nombre: 'WhatsApp', bytes: 0, tamano: '640 MB' },
];

/** Lo que contesta la fila con ese papel esperando memoria desde hace esos minutos. */
const conUnoQueEspera = (llave: string, minutos: number) => ({
  esperan: [
    {
      llave,
      tipo: 'memoria',
      razon: ESPERA,
      papel: ARQUEO.papel,
      trabajo: PANEL.trabajo,
      desde: new Date(AHORA - minutos * MINUTO).toISOString(),
    },
  ],
});

/** Cuándo se avisa, con el reloj que se le diga, y lo que se dice de una compu de 8 GB. */
async function cuandoSeAvisa({ app, dice }: Marco) {
  const datos = await mkdtemp(join(tmpdir(), 'varemo-memoria-'));
  const avisados: ReturnType<typeof paraLaNotificacion>[] = [];
  let reloj = AHORA;
  const sistema = { memoria: 8 * 2 ** 30, plataforma: app.plataforma, datos };
  const { revisarEsperaMemoria, claves, respuestas } = crearMemoria({
    sistema,
    abiertas: { apps: () => [], leerAbiertas: async () => {} },
    notificar: aviso => avisados.push(aviso),
    ahora: () => reloj,
  });
  /** Si hay aviso en el panel y cuántas notificaciones van. */
  const aLos = async (minutos: number, respuesta: unknown) => {
    reloj = AHORA + (minutos - 7) * MINUTO;
    await revisarEsperaMemoria(respuesta);
    return `${claves.memoria(PANEL.trabajo!) ? 'con' : 'sin'} aviso, ${avisados.length}`;
  };
  const una = conUnoQueEspera('foto-memoria~1', 7);
  const visto = [await aLos(4, una), await aLos(6, una), await aLos(7, una)];
  dice(
    visto.join(' | ') === 'sin aviso, 0 | con aviso, 1 | con aviso, 1',
    `a los 4 minutos esperando memoria libre, nada; a los 6, el aviso y una notificación; al minuto siguiente, sin otra (${visto.join(' | ')})`,
  );
  const [primera] = avisados;
  dice(
    primera?.titulo === 'Tu papel espera memoria libre' &&
      primera.texto ===
        '“Arqueo de caja” lleva 6 min esperando: la compu tiene mucho abierto. Cierra lo que no uses, o déjala trabajando en la noche.',
    `la notificación del sistema, corta y en palabras llanas (${primera?.texto})`,
  );
  const despues = [
    await aLos(7, { esperan: [] }),
    await aLos(7, conUnoQueEspera('foto-memoria~2', 6)),
  ];
  dice(
    despues.join(' | ') === 'sin aviso, 1 | con aviso, 2',
    `cuando el papel arranca, el aviso se va; si otro vuelve a esperar, otra notificación (${despues.join(' | ')})`,
  );
  const [chica, otraVez] = [await respuestas.memoriaChica(), await respuestas.memoriaChica()];
  dice(
    chica?.titulo === 'Tu compu tiene 8 GB de memoria' &&
      chica.texto ===
        'En ella, Varemo corre 2 papeles a la vez, para que no se trabe. Los demás esperan su turno y arrancan solos: no tienes que hacer nada. Con 16 GB corre el doble: 4 a la vez.' &&
      otraVez === null,
    `en una compu de 8 GB, una sola vez: ${chica?.texto}`,
  );
  await quitarDeFoto(datos);

  const { apps, leerAbiertas } = crearAbiertas(
    { plataforma: app.plataforma, entorno: process.env },
    Date.now,
  );
  await leerAbiertas();
  dice(
    apps().length <= 3 && !apps().some(({ nombre }) => /^(?:varemo|claude|finder)$/i.test(nombre)),
    `la lista de apps de esta compu se lee aquí (${apps().length || 'ninguna'}) y nunca trae a Varemo, a Claude ni lo del sistema`,
  );
}

const DE_LA_MAC = [
  'Dentro de la app, ⌘Q. O en el menú con su nombre, arriba a la izquierda › Salir.',
  'La bolita roja sólo cierra la ventana: la app sigue abierta y ocupando memoria.',
  'Si no responde, “Forzar salida” (⌥⌘Esc). Sólo si no tiene nada sin guardar.',
];
const DE_WINDOWS = [
  'Clic derecho en su ícono de la barra de tareas › Cerrar ventana.',
  'Las que están junto al reloj, como WhatsApp, OneDrive o Teams: clic derecho en su ícono › Salir.',
  'Si no responde, en el Administrador de tareas (Ctrl+Shift+Esc): selecciónala › Finalizar tarea. Sólo si no tiene nada sin guardar.',
];

/** El aviso arriba del panel, con los pasos que se ven en ese sistema. */
async function elAviso(marco: Marco, esWindows: boolean): Promise<string[]> {
  const papeles = esperanMemoria(conUnoQueEspera('foto-memoria~1', 7));
  const memoria = paraElVisor(
    { papeles, primero: papeles[0]! },
    { apps: APPS, abierta: PANEL.trabajo ?? null, ano: null, ahora: AHORA, dias: 12, esWindows },
  );
  const desde = papeles[0]!.desde;
  const enFila: Corrida = {
    id: 'foto-memoria',
    ...ARQUEO,
    ejercicio: '2026',
    estado: 'en_fila',
    inicio: desde,
    en_fila_desde: desde,
    espera_tipo: 'memoria',
    espera: ESPERA,
  };
  await marco.panel({ memoria, corridas: [enFila, ...PANEL.corridas!] });
  return marco.js(win => {
    document.body.classList.toggle('win', win);
    document.body.classList.toggle('mac', !win);
    return [...document.querySelectorAll('.aviso-memoria-pasos > li')]
      .filter(uno => uno.checkVisibility())
      .map(uno => uno.textContent!);
  }, esWindows);
}

async function loQueSeLee(marco: Marco): Promise<void> {
  const { js, dice, lee, clicEn, hasta, pon, revisa, foto, panel } = marco;
  await elAviso(marco, false);
  await clicEn('#aviso-memoria .aviso-cabeza');
  const enLaMac = await elAviso(marco, false);
  const texto = (await lee('#aviso-memoria-texto'))?.texto;
  const apps = (await lee('#aviso-memoria-apps'))?.texto;
  dice(
    texto ===
      '“Arqueo de caja” lleva 7 min esperando: esta compu tiene mucho abierto y no le queda memoria libre. Si cierras una de las apps de abajo, arranca solo; si no, “Arrancar ya” lo arranca aunque la compu vaya lenta, o déjala trabajando en la noche.',
    `arriba de la auditoría, qué pasa y qué hacer (${texto})`,
  );
  dice(
    apps ===
      'Lo que más ocupa ahora: Google Chrome (2.1 GB), Microsoft Excel (1.2 GB) y WhatsApp (640 MB).',
    `y cuáles ocupan más ahora (${apps})`,
  );
  dice(
    enLaMac.join() === DE_LA_MAC.join() && !/[—–]/.test([texto, apps, ...enLaMac].join()),
    `en la Mac, cómo cerrarla de verdad: ${enLaMac.join(' ')}`,
  );
  await js(`document.querySelector('#aviso-memoria').scrollIntoView({ block: 'start' })`);
  await foto('memoria-aviso');
  const aviso = await lee('#cuerpo-aviso-memoria');
  dice(
    JSON.stringify(aviso?.botones) ===
      JSON.stringify([
        ['Cómo dejarla trabajando', ''],
        ['Arrancar ya', 'principal'],
      ]),
    `el papel que espera memoria trae su salida (${aviso?.botones.map(([boton]) => boton).join(', ')})`,
  );
  const zona = await js(() => {
    const linea = document.querySelector('#aviso-memoria-apps')!.getBoundingClientRect();
    const encima = window.zonasDeTexto().filter(({ x, y, ancho, alto }) => {
      const aLoAncho = x < linea.right && x + ancho > linea.left;
      return aLoAncho && y < linea.bottom && y + alto > linea.top;
    });
    return {
      borrosa: encima.length > 0 && encima.every(una => una.texto === undefined),
      pantalla: window.describirPantalla(),
    };
  });
  dice(
    zona.borrosa && !/Chrome|Excel|WhatsApp|Arqueo/.test(zona.pantalla),
    `la lista de apps se queda en la compu: en la captura de un comentario sale borrosa, y no va en lo que agrega la app (${zona.pantalla})`,
  );
  const enWindows = await elAviso(marco, true);
  dice(
    enWindows.join() === DE_WINDOWS.join(),
    `en Windows, los suyos: la barra de tareas, junto al reloj y el Administrador de tareas (${enWindows.length})`,
  );
  await js(`document.querySelector('#aviso-memoria').scrollIntoView({ block: 'start' })`);
  await foto('memoria-aviso-windows');
  await elAviso(marco, false);
  dice(
    (await lee('#memoria-noche'))?.texto === 'Cómo dejarla trabajando',
    'con “Cómo dejarla trabajando”, que abre lo de la tapa y la corriente',
  );
  await enHoja(marco, '#memoria-noche', 'despierta', async () => {});

  pon(deLaFila, { arrancados: [] });
  await clicEn('#memoria-arrancar');
  const pregunta = await lee('#aviso-memoria .pregunta-quita');
  dice(
    pregunta?.texto.includes('¿Arrancarlo ya?') &&
      pregunta.texto.includes('la compu puede ir lenta mientras corre') &&
      JSON.stringify(pregunta.botones) ===
        JSON.stringify([
          ['Cancelar', ''],
          ['Arrancar ya', 'principal'],
        ]),
    '«Arrancar ya» pregunta antes, con lo que puede pasar (la compu puede ir lenta); no quita nada: su botón, lo principal',
  );
  await revisa('Arrancar ya, con su pregunta');
  await foto('q1-memoria-pregunta');
  await clicEn('#aviso-memoria .pregunta-quita .boton-acento');
  await hasta(`!document.querySelector('#aviso-memoria .pregunta-quita')`);
  dice(
    deLaFila.arrancados.length === 1 &&
      deLaFila.arrancados[0]!.llave === 'foto-memoria~1' &&
      (await lee('#aviso-memoria-texto'))?.texto.startsWith('Arrancó'),
    'y al decir que sí, lo arranca una vez, y lo dice',
  );
  await panel();
  dice(
    !(await lee('#aviso-memoria'))?.seVe,
    'sin papeles que lleven 5 minutos esperando memoria, no hay aviso',
  );
}

/** Lo que gasta sin la luz o el internet de siempre se pregunta antes. */
async function laEnergia(marco: Marco): Promise<void> {
  const { js, lee, clicEn, pon, revisa, foto } = marco;
  const dice = marco.crearDice('q2');
  const AVISO = '#aviso-rutina';
  const PREGUNTAS = [
    ['pila', 'q2-pila', ['¿Sigo con pila?', '40 % o más'], 'seguir'],
    ['datos', 'q2-datos', ['0.6 GB de datos'], 'seguir'],
    ['red', 'energia-red', ['¿Esta red es de datos?'], 'datos'],
  ] as const;
  for (const [cual, nombre, textos, valor] of PREGUNTAS) {
    const preguntar = () =>
      js(suya => window.preguntarEnergia(suya), { cual, ...preguntaEnergia(cual, 62) });
    await preguntar();
    const pregunta = await lee(AVISO);
    dice(
      pregunta?.seVe &&
        textos.every(texto => pregunta.texto.includes(texto)) &&
        pregunta.botones.map(([, clase]) => clase).join() === 'principal,',
      `antes de gastar, se pregunta: ${pregunta?.texto}`,
    );
    const acomodo = await js(donde => {
      const caja = (uno: Element | Range) => uno.getBoundingClientRect();
      const [aviso, titulo, texto, icono] = [
        donde,
        `${donde} strong`,
        `${donde} p + p`,
        `${donde} svg.icono`,
      ].map(suyo => document.querySelector(suyo)!);
      const letras = document.createRange();
      letras.selectNodeContents(titulo!);
      const [i, l] = [caja(icono!), caja(letras)];
      const botones = [...aviso!.querySelectorAll('button')].map(caja);
      return {
        ancho: caja(texto!).width / caja(aviso!).width,
        debajo: botones.every(({ top }) => top >= caja(texto!).bottom - 1),
        junto: i.right <= l.left + 1 && Math.abs(i.top + i.height / 2 - l.top - l.height / 2) <= 3,
      };
    }, AVISO);
    dice(
      acomodo.ancho > 0.85 && acomodo.debajo && acomodo.junto,
      `su símbolo junto al título, el texto a todo lo ancho y sus botones debajo (${JSON.stringify(acomodo)})`,
    );
    await revisa(`la pregunta: ${cual}`);
    await foto(nombre);
    await js(() => window.preguntarEnergia(null));
    const quitada = !(await lee(AVISO))?.seVe;
    await js(() => window.avisarRutina({ tipo: 'otra', texto: 'Otro aviso.' }));
    await js(() => window.preguntarEnergia(null));
    dice(
      quitada && (await lee(AVISO))?.seVe,
      'si ya no viene al caso se quita sola, y sólo ella: otro aviso se queda',
    );
    await preguntar();
    pon(deLaFila, { contestado: [] });
    await clicEn(`${AVISO} .boton-acento`);
    dice(
      JSON.stringify(deLaFila.contestado) === JSON.stringify([{ cual, valor }]),
      `y lo que se contesta llega (${JSON.stringify(deLaFila.contestado)})`,
    );
    // El otro aviso regresa al contestarla.
    await clicEn(`${AVISO} .boton-vidrio`);
  }
}

export const fila = recorrido({ nombre: 'fila', etiqueta: 'memoria' }, async marco => {
  const { js, dice, lee, clicEn, parte } = marco;
  await parte('el aviso', () => loQueSeLee(marco));
  await cuandoSeAvisa(marco);
  marco.pon(deLaFila, { compuChica: true });
  await js("mostrar('bienvenida'), varemo.memoriaChica().then(mostrarCompuChica)");
  const enLaEntrada = (await lee('#memoria-chica'))?.seVe;
  await js("mostrar('asistente')");
  dice(
    !enLaEntrada && (await lee('#memoria-chica'))?.seVe,
    'lo de la compu de 8 GB no tapa la bienvenida: sale al entrar',
  );
  await clicEn('#memoria-chica .aviso-cabeza');
  const consejos = await js<string[]>(
    `[...document.querySelectorAll('#memoria-chica-consejos li')].map(uno => uno.textContent)`,
  );
  dice(
    consejos.length === 2 &&
      consejos[0]!.includes('bolita roja') &&
      consejos[1]!.includes('lleva 12 días'),
    `con qué cerrar y que la reinicie, con los días que lleva prendida (${consejos.join(' | ')})`,
  );
  await enLasDos(marco, async sufijo => {
    await js(`document.querySelector('#memoria-chica').scrollIntoView({ block: 'center' })`);
    await pantalla(marco, 'memoria-chica', 'Tu compu tiene 8 GB de memoria', sufijo);
  });
  await clicEn('#memoria-chica-listo');
  dice(!(await lee('#memoria-chica'))?.seVe, '“Entendido” la cierra');

  await parte('sin luz o con datos', () => laEnergia(marco));
});
