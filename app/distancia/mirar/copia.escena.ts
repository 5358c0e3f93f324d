// La copia de una auditoría que lleva otra compu: su letrero, lo que se pide de cada papel y la hoja con que se abre.

import { COPIA, DEL_ENCARGADO, PEDIDOS, SIN_LIGA } from '../../../photo/ejemplo_copia.ts';
import {
  type Corrida,
  crearDice,
  type Escena,
  enHoja,
  enLasDos,
  hasta,
  lee,
  pantalla,
} from '../../../photo/escena.ts';
import { foto as abierto } from '../../papeles/lista/principal/ejemplo.ts';
import { foto as deLasCopias } from '../copias/principal/ejemplo.ts';

const abrir = (seccion: string) => `[data-seccion="${seccion}"] .plegable-boton`;
const verla = (cual: string) =>
  document.querySelector(`[data-seccion="${cual}"]`)!.scrollIntoView();

/** El aprobado que tiene su liga se ve en el legajo; desde otra compu no hay carpeta que abrir. */
async function enElLegajo({ js, clicEn }: Corrida): Promise<void> {
  const dice = crearDice('forma-0013');
  const renglon = (papel: string) =>
    js(nombre => {
      const suyo = [...document.querySelectorAll('#papeles .papel')].find(
        uno => uno.querySelector('.nombre-papel')?.textContent === nombre,
      );
      const botones = [...(suyo?.querySelectorAll('.papel-derecha button') ?? [])];
      return {
        hay: suyo !== undefined,
        botones: botones.map(uno => uno.textContent!),
        secundarios: botones.every(uno => uno.matches('.boton-vidrio')),
      };
    }, papel);
  const conLiga = await renglon('Cédula sumaria de proveedores');
  dice(
    conLiga.botones.at(-1) === 'Ver en el legajo' && conLiga.secundarios,
    `en «Sólo ver», el papel aprobado con su liga trae “Ver en el legajo”, secundario (${JSON.stringify(conLiga.botones)})`,
  );
  abierto.liga = null;
  await clicEn('#papeles .papel[data-estado="revisado"] .papel-derecha .ver:last-child');
  const despues = await renglon('Cédula sumaria de proveedores');
  dice(
    abierto.liga !== null && JSON.stringify(despues) === JSON.stringify(conLiga),
    `picarlo abre su copia en la web, sin preguntar y sin cambiar la pantalla (${abierto.liga})`,
  );
  await clicEn('[data-rubro="510"] > button');
  const sinLiga = await renglon(SIN_LIGA);
  dice(
    sinLiga.hay && !sinLiga.botones.includes('Ver en el legajo'),
    `el aprobado sin su liga todavía no lo trae: desde otra compu no hay carpeta que abrir (${JSON.stringify(sinLiga.botones)})`,
  );
}

/** Como en su carpeta: su ícono, su nombre en negritas y de dónde viene. */
async function suHoja({ js }: Corrida): Promise<void> {
  const hay = await js(() => {
    const de = (cual: string) => document.querySelector<HTMLElement>(`#copia-papel${cual}`)!;
    const [nombre, origen] = [de('-nombre'), de('-de')];
    return {
      icono: de('-icono').querySelector('svg') !== null,
      nombre: nombre.textContent!,
      origen: origen.textContent!,
      distintos:
        Number(getComputedStyle(nombre).fontWeight) >= 600 &&
        getComputedStyle(nombre).color !== getComputedStyle(origen).color,
      explica: de(' .recuadro-explica').textContent!,
      botones: [...de(' .hoja-pie').querySelectorAll('button')].map(
        uno => `${uno.textContent}${uno.matches('.boton-acento') ? ' (principal)' : ''}`,
      ),
    };
  });
  crearDice('r')(
    hay.icono &&
      hay.distintos &&
      hay.nombre === 'Conciliación bancaria' &&
      hay.origen.startsWith('De la compu de ') &&
      hay.explica.includes(
        'Se abre de sólo lectura y se borra al cerrar Varemo o a las 24 horas',
      ) &&
      hay.botones.join() === 'Cancelar,Abrir (principal)',
    `«Una copia para revisar»: su ícono, «${hay.nombre}» en negritas, «${hay.origen}» en gris y lo que explica, en su recuadro gris (${hay.botones})`,
  );
}

/** Su hoja explica una vez: después la copia se abre sola, y la hoja sólo vuelve para decir por qué no se abrió. */
async function yaLaLeyo({ js, clicEn }: Corrida): Promise<void> {
  const dice = crearDice('z');
  const pedidos = deLasCopias.pedidos;
  deLasCopias.pedidos = [];
  await js('hojaCopiaVista = true');
  await clicEn('#revisar-filas .boton-acento.ver');
  await hasta(js, `document.querySelector('#copia-papel').checkVisibility()`);
  const nota = (await lee(js, '#copia-papel-nota'))?.texto;
  dice(nota?.includes('todavía no llega'), `si no se abre, la hoja dice qué pasó (${nota})`);
  await clicEn('#copia-papel-cancelar');
  await js('hojaCopiaVista = false');
  deLasCopias.pedidos = pedidos;
  const queda = await js(
    () => document.querySelector('#letrero-solo-ver .como-funciona')!.textContent!,
  );
  dice(
    queda.includes('lo que cambies ahí no regresa') && queda.includes('sólo lectura'),
    'lo que explicaba queda a la mano, en el «¿Cómo funciona?» de la copia',
  );
}

export const copia: Escena = {
  nombre: 'copia',
  abierta: true,
  async tomar(corrida) {
    const { js, clicEn } = corrida;
    deLasCopias.pedidos = PEDIDOS;
    await enLasDos(corrida, async sufijo => {
      await js('verDespacho()');
      await js(registro => window.pintarVisor(registro), COPIA);
      await pantalla(corrida, 'copia', 'Copia para revisar', sufijo);
      await clicEn(abrir('rubros'));
      await clicEn('[data-rubro="600"] > button');
      await js(() => document.querySelector('#papeles')!.scrollIntoView());
      const nombre = 'forma-ver-en-el-legajo-solo-ver';
      await pantalla(corrida, nombre, 'Lo pidió Luis Ortega a distancia', sufijo);
      if (!sufijo) await enElLegajo(corrida);
      await clicEn('#papeles-cerrar');
      await clicEn(abrir('rubros'));
      await clicEn(abrir('revisar'));
      await js(verla, 'revisar');
      await pantalla(corrida, 'copia-revisar', 'Pedido; llega en unos minutos', sufijo);
      await enHoja(corrida, '#revisar-filas .boton-acento.ver', 'copia-papel', async () => {
        if (!sufijo) await suHoja(corrida);
        await pantalla(corrida, 'r-copia-ver', 'lo que cambies aquí no regresa', sufijo);
      });
      if (!sufijo) await yaLaLeyo(corrida);
      await clicEn(abrir('revisar'));
      await clicEn(abrir('notas'));
      await js(verla, 'notas');
      await pantalla(corrida, 'copia-notas', 'Lo que usa el asistente', sufijo);
      await clicEn(abrir('notas'));
      await js(registro => window.pintarVisor(registro), DEL_ENCARGADO);
      await js(() => document.querySelector('#visor')!.scrollTo(0, 0));
      await pantalla(corrida, 'copia-apagada', 'le llega cuando se prenda', sufijo);
      await clicEn(abrir('falta'));
      await js(verla, 'falta');
      await pantalla(corrida, 'copia-falta', '¿Ya llegó?', sufijo);
      await clicEn(abrir('falta'));
      await js(() => document.querySelector('#visor')!.scrollTo(0, 0));
    });
    await js('dejarDespacho()');
    deLasCopias.pedidos = [];
  },
};
