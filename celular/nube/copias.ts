// Las copias de las auditorías: bajan en piezas cifradas, así se guardan, y se abren sólo para leerse.
import type { EncabezadoPieza, TipoDePieza } from '../../app/cimientos/nube/comun/encabezado.ts';
import { esRegistro } from '../../app/cimientos/nucleo/comun/formas.ts';
import { type Archivos, claveDe, type Lista, type Vista, type Yo } from '../copia/registros.ts';
import { abrirPieza, enLetra, nombrePieza } from './cifrado.ts';
import { claves, type Emparejado, leer, poner, quitar } from './guardado.ts';
import { type Hablar, SinAcceso } from './hablar.ts';
import { type Dicho, SinSenal } from './pedir.ts';

const MANIFIESTO = 'manifiesto';
const RESUMEN = 'RESUMEN.json';

interface Archivo {
  ruta: string;
  tipo: TipoDePieza;
  piezas: string[];
}

const lugarDe = (una: Vista, pieza: string): string =>
  `${claveDe(una)}/${pieza === MANIFIESTO ? una.version : pieza}`;

const piezasDe = (archivos: readonly Archivo[]): string[] => [
  ...new Set(archivos.flatMap(({ piezas }) => piezas)),
];

const encabezadoDe = (t: TipoDePieza, una: Vista): EncabezadoPieza => ({
  ...{ t, e: Number(una.epoca), a: una.empresa, j: una.ejercicio, c: una.compu },
});

export function crearCopias(hablar: Hablar, llaves: Emparejado['llaves'], yo: Yo) {
  /** Lo que ya se abrió mientras la página está abierta. */
  const abiertas = new Map<string, Archivos>();

  /** De las que ya están aquí no se pide nada. */
  async function traer(una: Vista, nombres: readonly string[]): Promise<Map<string, string>> {
    const hay = new Map<string, string>();
    for (const nombre of nombres) {
      const pieza = await leer('piezas', lugarDe(una, nombre));
      if (pieza) hay.set(nombre, pieza);
    }
    for (let faltan = nombres.filter(uno => !hay.has(uno)); faltan.length > 0; ) {
      const { compu, ejercicio, empresa, version } = una;
      const cual = { empresa, ejercicio, compu, version, piezas: faltan };
      const { piezas } = await hablar('POST', '/v1/vistas/traer', cual);
      const llegaron = Object.entries(esRegistro(piezas) ? piezas : {}).filter(
        (par): par is [string, string] => faltan.includes(par[0]) && typeof par[1] === 'string',
      );
      // Mientras bajaba, su compu mandó otra.
      if (llegaron.length === 0) throw new SinSenal('Cambió mientras bajaba.');
      for (const [nombre, pieza] of llegaron) {
        hay.set(nombre, pieza);
        await poner('piezas', lugarDe(una, nombre), pieza);
      }
      faltan = faltan.filter(nombre => !hay.has(nombre));
    }
    return hay;
  }

  async function manifiestoDe(una: Vista): Promise<{ dicho: Dicho; archivos: Archivo[] }> {
    const pieza = (await traer(una, [MANIFIESTO])).get(MANIFIESTO)!;
    const espera = { ...encabezadoDe(MANIFIESTO, una), v: Number(una.version) };
    const dicho = JSON.parse(enLetra(await abrirPieza(llaves.vista, pieza, espera)));
    return { dicho, archivos: Array.isArray(dicho.archivos) ? dicho.archivos : [] };
  }

  async function abrir(una: Vista, cuales: readonly Archivo[]): Promise<Archivos> {
    const traidas = await traer(una, piezasDe(cuales));
    const pares = cuales.map(async ({ piezas, ruta, tipo }) => {
      const encabezado = encabezadoDe(tipo, una);
      const partes = piezas.map(async nombre => {
        const parte = await abrirPieza(llaves.vista, traidas.get(nombre)!, encabezado);
        // La que alguien cambió por otra no tiene su nombre.
        if ((await nombrePieza(llaves.vista, encabezado, parte)) !== nombre)
          throw new Error('no es la pieza que dice el manifiesto');
        return parte;
      });
      return [ruta, await new Blob(await Promise.all(partes)).text()] as const;
    });
    return Object.fromEntries(await Promise.all(pares));
  }

  /** Con su resumen, que es lo que se cuenta de ella sin abrirla. */
  async function conResumen(una: Vista): Promise<Vista> {
    // El nombre de su compu viene de la nube con una llave que aquí no está; el manifiesto lo trae también.
    const { compu_nombre: _, ...suya } = una;
    try {
      const { archivos, dicho } = await manifiestoDe(una);
      const resumen = archivos.filter(({ ruta }) => ruta === RESUMEN);
      const compu = esRegistro(dicho.compu) ? dicho.compu : {};
      return {
        ...suya,
        ...(typeof dicho.empresa === 'string' && { nombre: dicho.empresa }),
        ...(typeof compu.nombre === 'string' && { compu_nombre: compu.nombre }),
        resumen: JSON.parse((await abrir(una, resumen))[RESUMEN] ?? '{}'),
      };
    } catch (error) {
      if (error instanceof SinAcceso) throw error;
      return { ...suya, error: 'Su copia todavía se está bajando.' };
    }
  }

  /** Como la dijo la nube, sin abrir nada. */
  async function laUltima(): Promise<Lista | null> {
    const sabido = await leer('sabido', 'lista');
    return sabido && 'lista' in sabido ? sabido.lista : null;
  }

  async function guardada(): Promise<Lista | null> {
    const lista = await laUltima();
    return lista && { ...lista, vistas: await Promise.all(lista.vistas.map(conResumen)) };
  }

  /** Las que no se han abierto también se leen sin señal, si la persona no cuida sus datos; lo de antes se borra. */
  async function guardarParaDespues(vistas: readonly Vista[]): Promise<void> {
    const { connection } = navigator as { connection?: { saveData?: boolean } };
    const sirven = new Set<string>();
    for (const una of vistas) {
      const piezas = piezasDe((await manifiestoDe(una)).archivos);
      if (!connection?.saveData) await traer(una, piezas);
      for (const pieza of [MANIFIESTO, ...piezas]) sirven.add(lugarDe(una, pieza));
    }
    for (const lugar of await claves('piezas'))
      if (!sirven.has(lugar)) await quitar('piezas', lugar);
  }

  return {
    laUltima,
    guardada,
    async lista(): Promise<Lista> {
      try {
        const dicho = (await hablar('POST', '/v1/vistas', {})) as Dicho & Lista;
        if (esRegistro(dicho.yo)) Object.assign(yo, dicho.yo);
        const antes = new Map((await laUltima())?.vistas.map(una => [claveDe(una), una]));
        // Una más vieja que la que ya se vio no es la de hoy, diga lo que diga la lista.
        const hoy = dicho.vistas.map(una => {
          const vista = antes.get(claveDe(una));
          return vista && Number(vista.version) > Number(una.version) ? vista : una;
        });
        // El nombre de las que no han llegado va cifrado con una llave que aquí no está.
        const lista = { ...dicho, vistas: hoy, sin_copia: [] };
        await poner('sabido', 'lista', { lista });
        void guardarParaDespues(hoy).catch(() => {});
        return { ...lista, vistas: await Promise.all(hoy.map(conResumen)) };
      } catch (error) {
        if (!(error instanceof SinSenal)) throw error;
        return { vistas: [], ...(await guardada()), sin_red: true };
      }
    },
    async archivos(una: Vista): Promise<Archivos> {
      const deEsta = lugarDe(una, MANIFIESTO);
      const hay = abiertas.get(deEsta) ?? (await abrir(una, (await manifiestoDe(una)).archivos));
      abiertas.set(deEsta, hay);
      return hay;
    },
  };
}
