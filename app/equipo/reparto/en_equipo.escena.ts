// Una auditoría que llevan varias compus, en el panel: lo que hace otra, lo que te toca del reparto, la que trabaja en
// una sola compu y la que no llega a su fecha.
import { mkdirSync, mkdtempSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { yaLoMande } from '../../../photo/antes.ts';
import { cartaAlEquipo, RUBROS } from '../../../photo/ejemplo_equipo.ts';
import { PANEL } from '../../../photo/ejemplo_panel.ts';
import { enHoja, enLasDos, forma, pantalla } from '../../../photo/escena.ts';
import { type Marco, recorrido } from '../../../photo/marco.ts';
import { quitarDeFoto } from '../../../photo/utiles.ts';
import { abrirNube } from '../../../suplentes/nube/servidor.ts';
import type { Avance, Corrida, Papel } from '../../cimientos/panel/comun/avance.ts';
import { ultimoJson } from '../../cimientos/programas/principal/respuesta.ts';
import { avisoDe, resumenBoton } from '../../fila/capacidad/comun/vista.ts';
import {
  CAPACIDAD,
  COMERCIAL,
  foto as deLaCapacidad,
} from '../../fila/capacidad/principal/ejemplo.ts';
import { ENCARGADA } from '../entre_compus/comun/ejemplo.ts';
import { paraElVisor } from '../entre_compus/comun/visor.ts';
import { hora } from './comun/tablero.ts';
import { foto as delReparto } from './principal/ejemplo.ts';

const HACE_RATO = new Date(Date.now() - 25 * 60_000).toISOString();
const ANTIGUEDAD = { rubro: '1500', papel: 'Antigüedad de saldos' };
const CONFIRMACIONES = { rubro: '1500', papel: 'Confirmaciones de clientes' };
const ESTIMACION = { rubro: '1500', papel: 'Estimación de cobro dudoso' };
const ARQUEO = { rubro: '500', papel: 'Arqueo de caja' };

const porHacer = ({ rubro, papel }: typeof ARQUEO): Papel => ({
  rubro,
  nombre: papel,
  estado: 'pendiente',
});
const AVANCE: Avance = {
  rubros: RUBROS,
  preparacion: { estado: 'lista' },
  papeles: [
    { ...porHacer(ARQUEO), estado: 'en_fila', corrida: 'foto-fila' },
    ...[ANTIGUEDAD, CONFIRMACIONES, ESTIMACION].map(porHacer),
  ],
};

const EQUIPO = paraElVisor(
  {
    estado: { activo: true },
    apartados: [
      { rubro: '500', papel: 'Revisión de bancos', estado: 'elaborando', mia: true },
      {
        ...ANTIGUEDAD,
        estado: 'elaborando',
        persona: ENCARGADA,
        mensaje: `En curso en la compu de ${ENCARGADA} desde ${hora(HACE_RATO, Date.now())}`,
      },
    ],
    reparto: [{ ...ESTIMACION, persona: ENCARGADA }],
    mios: [CONFIRMACIONES],
  },
  () => '',
);

/** Acaba de entrar a la fila: «hace 2 min» se cuenta desde que se pinta. */
const enFila = (): Corrida => {
  const desde = new Date(Date.now() - 2 * 60_000).toISOString();
  return {
    id: 'foto-fila',
    ...ARQUEO,
    ejercicio: '2026',
    estado: 'en_fila',
    inicio: desde,
    en_fila_desde: desde,
    espera_tipo: 'memoria',
    espera: 'esperando memoria libre: hay mucho abierto en esta compu',
  };
};

const enEquipo = (marco: Marco) =>
  marco.panel({ avance: AVANCE, visitas: null, corridas: [enFila()], equipo: EQUIPO });

/** El renglón de ese papel en su sección: lo que dice, y si su botón está apagado y por qué. */
const elPapel = ({ js }: Marco, nombre: string) =>
  js(cual => {
    const fila = [...document.querySelectorAll('#papeles .papel')].find(
      uno => uno.querySelector('.nombre-papel')?.textContent === cual,
    );
    const boton = fila?.querySelector<HTMLElement>('.papel-derecha button');
    return {
      chip: fila?.querySelector('.chip')?.textContent ?? '',
      notas: [...(fila?.querySelectorAll('.nota-papel') ?? [])].map(n => n.textContent).join(' | '),
      boton: boton?.textContent ?? '',
      principal: boton?.matches('.boton-acento') ?? false,
      apagado: boton?.ariaDisabled === 'true',
      razon: boton?.title ?? '',
    };
  }, nombre);

const A_LAS = /^(?:el \d+ de \p{L}+ a )?las? \d+:\d\d [ap]\. m$/u;

async function suSeccion(marco: Marco): Promise<void> {
  const { dice, lee, clicEn, foto } = marco;
  await enEquipo(marco);
  await clicEn('#visor-rubros .plegable-boton');
  await clicEn('[data-rubro="1500"] > button');
  const deOtra = await elPapel(marco, ANTIGUEDAD.papel);
  const [inicio, fin] = [
    `En curso en la compu de ${ENCARGADA} desde `,
    '. Para no hacerlo dos veces, aquí no se corre.',
  ];
  dice(
    deOtra.chip === `En la compu de ${ENCARGADA}` &&
      deOtra.boton === 'Hacer' &&
      deOtra.apagado &&
      deOtra.razon.startsWith(inicio) &&
      deOtra.razon.endsWith(fin) &&
      A_LAS.test(deOtra.razon.slice(inicio.length, -fin.length)),
    `lo que hace otra compu dice “${deOtra.chip}”, con “Hacer” apagado (${deOtra.razon})`,
  );
  const [mio, suyo] = [
    await elPapel(marco, CONFIRMACIONES.papel),
    await elPapel(marco, ESTIMACION.papel),
  ];
  dice(
    mio.notas === 'Te toca' &&
      !mio.apagado &&
      mio.principal &&
      suyo.notas === `Le toca a ${ENCARGADA}` &&
      !suyo.principal,
    `y del reparto, de quién es cada uno: “${mio.notas}”, con su “Hacer” principal, y “${suyo.notas}”, con el suyo en azul bajito`,
  );
  const elSuyo = '#papeles .papel:nth-child(3 of .papel)';
  await clicEn(`${elSuyo} .papel-derecha button`);
  const pregunta = await lee(`${elSuyo} .pregunta-quita`);
  dice(
    pregunta?.texto.includes(`Le toca a ${ENCARGADA} en el reparto: si lo haces aquí, avísale`),
    `al hacer el de otra persona, primero dice de quién es (${pregunta?.texto})`,
  );
  await clicEn(`${elSuyo} .pregunta-quita button:not(.boton-acento)`);
  const aviso = await lee('#aviso-equipo');
  await clicEn('#aviso-equipo .aviso-cabeza');
  const texto = (await lee('#aviso-equipo-texto'))?.texto ?? '';
  const renglon = (await lee('#equipo-estado'))?.texto;
  dice(
    aviso?.seVe &&
      texto.startsWith('En el reparto te toca un papel: “Confirmaciones de clientes”') &&
      texto.includes('Corre en esta compu') &&
      (await lee('#hacer-mios'))?.texto === 'Hacerlo' &&
      renglon === 'Esta auditoría, en equipo',
    `lo que te toca, arriba del panel, con “Hacerlo”, en singular porque es uno (${texto}; ${renglon})`,
  );
  const leToca = () =>
    marco.js(() =>
      ['#aviso-equipo', '#te-espera-filas [data-clave="tocan"]'].map(
        uno => document.querySelector(uno)?.checkVisibility() ?? false,
      ),
    );
  const antes = await leToca();
  await marco.js(uno => window.pintarSinAcceso(uno), { sinAcceso: true as const });
  const sinAcceso = await leToca();
  await marco.js(() => window.pintarSinAcceso({}));
  dice(
    antes.every(Boolean) && !sinAcceso.some(Boolean),
    `a quien ya no tiene acceso no se le dice que le toca (${antes}; ${sinAcceso})`,
  );
  await marco.js(`document.querySelector('#papeles').scrollIntoView({ block: 'end' })`);
  await marco.revisa('Una sección que llevan varias compus');
  await foto('equipo-visor');

  await clicEn('[data-rubro="500"] > button');
  const arqueo = await elPapel(marco, ARQUEO.papel);
  const botones = await marco.js(() =>
    [...document.querySelectorAll('#papeles .papel-derecha button')].map(b => b.textContent),
  );
  dice(
    arqueo.chip === 'En fila' && botones.includes('Quitar de la fila'),
    `un papel en la fila de esta compu: “${arqueo.chip}”, y se puede quitar de ahí (${botones.join(', ')})`,
  );
  await enEquipo(marco);
  const detalle = await marco.js(() => {
    const fila = [...document.querySelectorAll('#ahora-filas > .ahora-fila')].find(una =>
      una.querySelector('.ahora-titulo')?.textContent?.includes('En fila “Arqueo de caja”'),
    );
    document.querySelector('#tarjeta-ahora')!.scrollIntoView({ block: 'center' });
    return fila?.querySelector('.ahora-detalle')?.textContent;
  });
  dice(
    detalle === 'Esperando memoria libre: hay mucho abierto en esta compu · desde hace 2 min',
    `en “Ahora”, por qué espera, en palabras llanas (${detalle})`,
  );
  await foto('fila-memoria');
}

/** Lo que contesta su programa de una auditoría con la carpeta del equipo fuera de OneDrive. */
async function fueraDeOneDrive({ app }: Marco) {
  const cwd = mkdtempSync(join(tmpdir(), 'varemo-sola-'));
  const nube = await abrirNube(cwd);
  try {
    mkdirSync(join(cwd, '_control'));
    const alta = { empresa: 'Añil', ejercicios: { 2026: { carpetas: { equipo: cwd } } } };
    writeFileSync(join(cwd, '_control', 'alta.json'), JSON.stringify(alta));
    const conEntorno = { VAREMO_NUBE: join(cwd, 'nube.json') };
    const { salida } = await app.programa('equipo.py', ['estado', '--json'], { cwd, conEntorno });
    return ultimoJson(salida) as { activo: boolean; texto: string };
  } finally {
    await nube.cerrar();
    await quitarDeFoto(cwd);
  }
}

const alAviso = ({ js }: Marco, id: string) =>
  js(cual => document.querySelector(cual)!.scrollIntoView({ block: 'center' }), id);

async function losAvisos(marco: Marco): Promise<void> {
  const { dice, lee, clicEn, foto, panel, pon } = marco;
  const muchos = PANEL.avance!.papeles.filter(({ estado }) => estado === 'pendiente').slice(0, 7);
  const mios = muchos.map(({ rubro, nombre }) => ({ rubro, papel: nombre }));
  pon(delReparto, { aviso: await cartaAlEquipo(marco.app, ENCARGADA) });
  await panel({ equipo: paraElVisor({ estado: { activo: true }, mios }, () => '') });
  await clicEn('#aviso-equipo .aviso-cabeza');
  await clicEn('#hacer-mios');
  await alAviso(marco, '#aviso-equipo');
  await pantalla(marco, 'te-toca-hacerlos', '¿Hacer los 7?');
  const varios = (await lee('#aviso-equipo-texto'))?.texto;
  dice(varios?.includes('Corren en esta compu'), `en plural, porque son varios (${varios})`);
  await clicEn('#aviso-equipo .aviso-cabeza');
  await clicEn('#aviso-al-equipo .aviso-cabeza');
  await alAviso(marco, '#aviso-al-equipo');
  await yaLoMande(
    marco,
    ...(['#aviso-al-equipo-listo', '#aviso-al-equipo'] as const),
    ...(['¿Ya le avisaste a tu equipo?', 's-ya-lo-mande-aviso'] as const),
  );
  await clicEn('#aviso-al-equipo .pregunta-quita .boton-acento');
  dice(
    await marco.hasta(`!document.querySelector('#aviso-al-equipo').checkVisibility()`),
    'avisado el equipo, ya no se ofrece',
  );

  const estado = await fueraDeOneDrive(marco);
  await panel({ equipo: paraElVisor({ estado }, () => '') });
  await clicEn('#aviso-solo .aviso-cabeza');
  await alAviso(marco, '#aviso-solo');
  const solo = (await lee('#aviso-solo-texto'))?.texto;
  dice(
    solo?.startsWith(
      'Esta auditoría trabaja en una sola compu: su carpeta del equipo no está en OneDrive',
    ),
    `sin la carpeta del equipo en OneDrive, el panel lo dice y sigue en esta compu (${solo})`,
  );
  const dosVeces = await forma(marco.js, /una frase con dos “:”/);
  marco.crearDice('forma')(
    dosVeces.length === 0,
    `ninguna frase con dos “:” en lo que contesta su programa (${dosVeces.join('; ')})`,
  );
  await foto('una-sola-compu');
}

async function noAlcanza(marco: Marco): Promise<void> {
  const { dice, lee, clicEn, panel, pon } = marco;
  pon(deLaCapacidad, { como: 'falta' });
  await panel({
    capacidad: avisoDe(CAPACIDAD.falta, { trabajo: COMERCIAL, ejercicio: null }),
    capacidadBoton: resumenBoton(CAPACIDAD.falta),
  });
  await enLasDos(marco, async sufijo => {
    await clicEn('#aviso-capacidad .aviso-cabeza');
    await alAviso(marco, '#aviso-capacidad');
    await pantalla(marco, 'aviso-capacidad', 'faltan unos 9 papeles de la final', sufijo);
    if (!sufijo) {
      const aviso = (await lee('#aviso-capacidad .aviso-cuerpo > p'))?.texto;
      const renglon = (await lee('#equipo-estado'))?.texto;
      dice(
        aviso ===
          'Con lo que hay, no alcanza para tener listos los estados financieros 15 días antes de la asamblea (10 de abril de 2027): faltan unos 9 papeles de la final. Qué hacer, en Tu equipo.' &&
          renglon === 'No alcanza para una auditoría',
        `arriba del panel, para qué fecha no alcanza y cuánto falta, y el renglón de Tu equipo (${aviso}; ${renglon})`,
      );
      await enHoja(marco, '#ver-capacidad', 'equipo', () =>
        marco.hasta(`document.querySelector('#equipo .capacidad-opciones')`),
      );
    }
    await clicEn('#aviso-capacidad .aviso-cabeza');
  });
}

export const enEquipoDeTres = recorrido(
  { nombre: 'en-equipo', etiqueta: 'equipo' },
  async marco => {
    await marco.parte('los avisos', () => losAvisos(marco));
    await marco.parte('su sección', () => suSeccion(marco));
    await marco.parte('la capacidad', () => noAlcanza(marco));
  },
);
