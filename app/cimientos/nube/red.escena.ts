// Sin internet, sin la nube, y de vuelta: la pastilla de arriba y su hoja, y lo que dicen mientras las leyes,
// un papel que corre y el chat.

import { elCorreo } from '../../../photo/ayuda.ts';
import { AVANCE_QUIETO } from '../../../photo/ejemplo_panel.ts';
import { limiteDeEjemplo } from '../../../photo/limite.ts';
import { enLasDos, type Marco, recorrido } from '../../../photo/marco.ts';
import { conAviso } from '../../asistente/sesiones/comun/fallas.ts';
import { foto as deLaGuia } from '../../compu/guia/principal/ejemplo.ts';
import type { LawsState, RegistroDeLeyes } from '../../fuentes/leyes/comun/registros.ts';
import { esperaInternet, estadoCorto, estadoTexto } from '../../fuentes/leyes/comun/textos.ts';
import type { Corrida } from '../panel/comun/avance.ts';
import { aviso } from './comun/aviso.ts';
import { INICIAL } from './comun/conexion.ts';

const MINUTO = 60_000;
const hace = (minutos: number) => new Date(Date.now() - minutos * MINUTO).toISOString();

const BAJADAS: RegistroDeLeyes = {
  eleccion: 'fiscal',
  estados: 'todos',
  resumen: null,
  ultima: hace(26 * 60),
};
const SIN_BAJAR: RegistroDeLeyes = { ...BAJADAS, ultima: null };

/** Mientras se revisan, con internet o sin él. */
function revisandose(registro: RegistroDeLeyes, sinInternet: boolean): LawsState {
  const momento = { ahora: new Date(), revisando: true, sinInternet };
  return {
    ...registro,
    texto: estadoTexto(registro, momento),
    corto: estadoCorto(registro, momento),
    esperaInternet: esperaInternet(registro, momento),
    revisando: true,
    obligatorios: [],
    mias: [],
    catalogo: [],
    huecos: [],
    ocupa: null,
    tipoCambio: null,
    sinNif: null,
    sinNia: null,
    sinDespacho: null,
    sinDespachoLinux: false,
  };
}

const CORRE: Corrida = {
  id: 'x1',
  papel: 'Revisión de bancos',
  rubro: '500',
  ejercicio: '2026',
  estado: 'corriendo',
  inicio: hace(20),
  sin_red: { desde: hace(4), intento: 7 },
};

const REINTENTA = {
  type: 'system',
  subtype: 'api_retry',
  attempt: 3,
  max_retries: 300,
  retry_delay_ms: 4000,
  error_status: null,
  error: 'unknown',
};
const NO_CONTESTO = conAviso({
  type: 'assistant',
  message: {
    model: '<synthetic>',
    content: [
      {
        type: 'text',
        text: 'API Error: Connection refused — a firewall or proxy may be blocking it (ECONNREFUSED)',
      },
    ],
  },
});

async function lasLeyes(marco: Marco): Promise<void> {
  const { js, hasta, dice, foto } = marco;
  const ver = async (registro: RegistroDeLeyes, sinInternet: boolean) => {
    const suyas = revisandose(registro, sinInternet);
    await js(estado => window.pintarLeyes(estado), suyas);
    const gira = `!!document.querySelector('#leyes-estado').closest('[data-espera]')`;
    await hasta(`${gira} === ${!sinInternet}`, 3000);
    const [nombre, estado] = await js(() =>
      [...document.querySelectorAll('#leyes-boton .textos > span')].map(uno => uno.textContent),
    );
    return `${nombre}: ${estado}${(await js(gira)) ? ' (girando)' : ''}`;
  };
  const [con, sin, nunca] = [
    await ver(BAJADAS, false),
    await ver(BAJADAS, true),
    await ver(SIN_BAJAR, true),
  ];
  dice(
    con === 'Leyes al día: Revisando… (girando)' && sin === 'Leyes al día: Esperan al internet',
    `las leyes que se revisaban esperan al internet, quietas, y siguen al día (${con} | ${sin})`,
  );
  dice(
    nunca === 'Leyes oficiales: Esperan al internet',
    `las que nunca se bajaron también esperan, sin decir que están al día (${nunca})`,
  );
  await js(() => document.querySelector('#leyes-estado')!.scrollIntoView({ block: 'center' }));
  await foto('fixapp14-leyes-esperan-internet');
  await js(() => document.querySelector('#lateral')!.scrollTo(0, 0));
}

/** Las pastillas de arriba: completas si caben; si no, más cortas y con lo demás al pasar el ratón. */
async function lasDeArriba(marco: Marco): Promise<void> {
  const { js, pon, dice, foto } = marco;
  pon(deLaGuia, {
    momento: null,
    encargado: {},
    marcas: { encargado: { pasos: { nuevo: 'visto' } } },
  });
  await js('varemo.guia().then(ponerGuia)');
  // Con la barra lateral cerrada, el límite también va arriba.
  await js(limite => window.pintarLimites(limite), limiteDeEjemplo(86, 41));
  await enLasDos(marco, async sufijo => {
    const { apretada, muyApretada, ...visto } = await js(() => {
      const barra = document.querySelector('#barra')!;
      const orilla =
        barra.getBoundingClientRect().right -
        Number.parseFloat(getComputedStyle(barra).paddingRight);
      const suyas = [...barra.querySelectorAll<HTMLElement>('#barra-derecha .pastilla')]
        .filter(una => una.checkVisibility())
        .map(una => {
          const { left, right, height } = una.getBoundingClientRect();
          return {
            // biome-ignore lint/performance/useDomNodeTextContent: se lee lo que la persona ve.
            dice: una.innerText.replace(/\s+/g, ' ').trim(),
            entera: una.title,
            bien: left >= 0 && right <= orilla + 1 && height < 48,
          };
        });
      return {
        apretada: barra.matches('.apretada'),
        muyApretada: barra.matches('.muy-apretada'),
        pastillas: suyas.map(una => [una.dice, una.entera]),
        bien: suyas.every(una => una.bien),
      };
    });
    const completas = ['Sin internet · sigue solo al volver', 'Lo tuyo como encargado · 1 de 6'];
    const esperadas = sufijo
      ? ['Sin internet', 'Lo tuyo · 1 de 6'].map((corta, i) => [corta, completas[i]])
      : completas.map(una => [una, '']);
    dice(
      visto.bien &&
        !muyApretada &&
        apretada === Boolean(sufijo) &&
        JSON.stringify(visto.pastillas.slice(0, 2)) === JSON.stringify(esperadas),
      `las pastillas de arriba, en un renglón y sin salirse${sufijo}: ${JSON.stringify(visto)}`,
    );
    if (sufijo) await foto('fixforma14-arriba-chica');
  });
  pon(deLaGuia, { encargado: null });
  await js('varemo.guia().then(ponerGuia)');
  await js(limite => window.pintarLimites(limite), limiteDeEjemplo());
}

async function laHoja(marco: Marco): Promise<void> {
  const { js, clicEn, hasta, lee, dice, revisa, foto } = marco;
  await clicEn('#aviso-red');
  await hasta(`document.querySelector('#red').checkVisibility()`);
  const lista = (cual: string) =>
    js(suya => [...document.querySelectorAll(`${suya} > li`)].map(uno => uno.textContent!), cual);
  const [puedes, espera] = [await lista('#red-puedes'), await lista('#red-espera')];
  dice(
    (await lee('#red-titulo'))?.texto === 'Sin internet' &&
      puedes.length === 3 &&
      espera.length === 4 &&
      espera[2]!.includes('Una cosa espera en tu compu') &&
      espera[3]!.includes('a distancia'),
    `su hoja dice con qué se puede seguir (${puedes.length}) y qué espera solo (${espera.join(' | ')})`,
  );
  const botones = (await lee('#red .hoja-pie, #red .hoja-acciones'))?.botones;
  const plegada = await js(() => !document.querySelector<HTMLDetailsElement>('#red-ayuda')!.open);
  dice(
    plegada &&
      botones?.map(([texto]) => texto).join() === 'Revisar otra vez,Entendido' &&
      !(await lee('#red-soporte'))?.seVe,
    `con lo demás plegado, sus dos botones y sin a quién escribirle, que no serviría (${botones})`,
  );
  await enLasDos(marco, async sufijo => {
    await revisa(`la hoja de sin internet${sufijo}`);
    await foto(`red-hoja${sufijo}`);
  });
  await clicEn('#red-listo');
}

/** Lo primero que dice el globo de «Revisar lo nuevo» antes de pedirlo. */
async function antesDeRevisar({ app, clicEn, lee, panel }: Marco, mientras?: () => unknown) {
  await panel({ avance: AVANCE_QUIETO });
  await clicEn('#revisar-nuevo');
  const primero = await lee('#globo .renglon-pregunta');
  await mientras?.();
  await app.ventana.tecla('Escape');
  return primero?.texto ?? '';
}

async function unPapel(marco: Marco): Promise<void> {
  const { js, panel, dice, foto } = marco;
  await panel({ corridas: [CORRE] });
  const filas = await js(() =>
    [...document.querySelectorAll('#ahora-filas > .ahora-fila')].map(fila => ({
      texto: fila.textContent!.replace(/\s+/g, ' ').trim(),
      amarilla: fila.matches('.corto'),
      etiquetas: [...fila.querySelectorAll('strong')]
        .filter(una => una.textContent!.trim().endsWith(':') && una.nextSibling?.textContent)
        .map(una => {
          const [suya, renglon] = [getComputedStyle(una), getComputedStyle(una.parentElement!)];
          const difieren = Math.abs(
            Number.parseFloat(suya.fontSize) - Number.parseFloat(renglon.fontSize),
          );
          return {
            dice: una.textContent!.trim(),
            bien: suya.display === 'inline' && difieren < 0.5,
          };
        }),
    })),
  );
  const suya = filas.find(({ texto }) =>
    texto.includes('Esperando el internet “Revisión de bancos”'),
  );
  dice(
    suya?.amarilla && suya.texto.includes('lo intenta solo y sigue donde iba'),
    `un papel que corría espera, en amarillo: no se da por fallado (${suya?.texto})`,
  );
  const etiquetas = filas.flatMap(fila => fila.etiquetas);
  dice(
    etiquetas.some(una => una.dice === 'Se fue el internet:') &&
      etiquetas.every(({ bien }) => bien),
    `sus etiquetas van en su renglón y de su tamaño (${JSON.stringify(etiquetas)})`,
  );
  await js(() => document.querySelector('#tarjeta-ahora')!.scrollIntoView({ block: 'center' }));
  await foto('red-ahora');
}

async function elChat(marco: Marco): Promise<void> {
  const { js, clicEn, hasta, lee, dice, foto } = marco;
  await js(ev => window.alEventoChat(ev), REINTENTA);
  await hasta(`document.querySelector('#texto-estado').textContent === 'Sin internet'`, 3000);
  const estado = (await lee('#texto-estado'))?.texto;
  dice(estado === 'Sin internet', `el asistente dice que no hay internet (${estado})`);
  await js(ev => window.alEventoChat(ev), NO_CONTESTO);
  const burbujas = await js(() =>
    [...document.querySelectorAll('#mensajes .burbuja')].slice(-2).map(una => una.textContent!),
  );
  dice(
    burbujas.some(una => una.includes('sin internet')) &&
      !burbujas.some(una => una.includes('API Error')),
    `y si no pudo contestar, por qué, en español (${burbujas.at(-1)})`,
  );
  if ((await lee('#ir-abajo'))?.seVe) await clicEn('#ir-abajo');
  await hasta(`document.querySelector('#ir-abajo').hidden`, 3000);
  await foto('red-chat');
}

export const red = recorrido({ nombre: 'red' }, async marco => {
  const { js, lee, dice, clicEn, hasta, revisa, foto, parte, panel } = marco;
  const pastilla = async (estado: Partial<typeof INICIAL> | null, porMandar = 0) => {
    const suyo = estado && aviso({ ...INICIAL, ...estado }, { porMandar });
    await js(nuevo => window.probarRed(nuevo), suyo);
    return lee('#aviso-red');
  };

  await panel();
  const sin = await pastilla({ sinInternet: true, desde: Date.now() - 6 * MINUTO }, 1);
  dice(
    sin?.seVe && sin.texto === 'Sin internet · sigue solo al volver',
    `sin internet, la pastilla de arriba lo dice (${sin?.texto})`,
  );
  await foto('red-aviso');
  await parte('las de arriba', () => lasDeArriba(marco));
  await parte('las leyes', () => lasLeyes(marco));
  await parte('la hoja', () => laHoja(marco));
  const sinRed = await antesDeRevisar(marco, () => foto('forma2-sin-internet-revisar'));

  const volvio = await pastilla({ volvio: Date.now() }, 1);
  dice(
    volvio?.texto === 'Volvió el internet' &&
      (await js(() => document.querySelector('#aviso-red')!.matches('.volvio'))),
    `al volver también, en verde (${volvio?.texto})`,
  );
  await foto('red-volvio');

  const sinNube = await pastilla({ sinNube: true });
  dice(
    sinNube?.texto === 'Sin conexión con Varemo',
    `si sólo la nube no contesta, no se culpa al internet (${sinNube?.texto})`,
  );
  await clicEn('#aviso-red');
  await hasta(`document.querySelector('#red').checkVisibility()`);
  const [titulo, suya] = [await lee('#red-titulo'), await lee('#red-soporte h3')];
  dice(
    titulo?.texto === 'Sin conexión con la nube de Varemo' &&
      suya?.texto === 'Si sigue así, escríbenos',
    `la hoja dice a quién escribirle si sigue así (${titulo?.texto}: ${suya?.texto})`,
  );
  await elCorreo(marco, '#red-soporte', '');
  await js(() => document.querySelector('#red-soporte')!.scrollIntoView({ block: 'center' }));
  await revisa('la hoja de sin la nube, con el correo');
  await foto('j-sin-nube');
  await clicEn('#red-listo');
  await pastilla(null);
  const conRed = await antesDeRevisar(marco);
  dice(
    sinRed === 'Sin internet: se manda en cuanto vuelva; mientras, no corre nada.' &&
      conRed !== '' &&
      !conRed.includes('Sin internet'),
    `sin internet, “¿Revisar lo nuevo?” lo dice primero; con internet, no (${sinRed} | ${conRed})`,
  );

  await parte('un papel que corre', () => unPapel(marco));
  await parte('el chat', () => elChat(marco));
});
