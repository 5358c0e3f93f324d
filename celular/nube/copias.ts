// Las copias de las auditorías: bajan en piezas cifradas, así se guardan, y se abren sólo para leerse.
import type { EncabezadoPieza, TipoDePieza } from '../../app/cimientos/nube/comun/encabezado.ts';
import { esRegistro } from '../../app/cimientos/nucleo/comun/formas.ts';
import { vaParaElAsistente } from '../../app/distancia/mirar/comun/notas.ts';
import {
  type Archivos,
  type CopiaAbierta,
  claveDe,
  type Lista,
  lasQueSeLeen,
  porSuLlave,
  type Vista,
  type Yo,
} from '../copia/registros.ts';
import { abrirPieza, enLetra, nombrePieza } from './cifrado.ts';
import { type Comprobado, claves, type Emparejado, leer, ponerSiCabe, quitar } from './guardado.ts';
import { type Hablar, SinAcceso } from './hablar.ts';
import { type Dicho, SinSenal } from './pedir.ts';

const MANIFIESTO = 'manifiesto';
const RESUMEN = 'RESUMEN.json';
const NO_LLEGA = 'Su copia todavía no llega a este celular.';
const NO_SE_ABRIO = 'No se pudo abrir su copia: se pide otra vez en un momento.';

/** Su compu mandó otra: de la que dice la lista ya no hay qué bajar. */
class MandoOtra extends SinSenal {}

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

/** Lo de hoy de su compu, con los archivos de aquélla. */
const conLosDe = (una: Vista, { epoca, hora, version }: Vista): Vista => ({
  ...una,
  epoca,
  hora,
  version,
});

const encabezadoDe = (t: TipoDePieza, una: Vista): EncabezadoPieza => ({
  t,
  e: Number(una.epoca),
  a: una.empresa,
  j: una.ejercicio,
  c: una.compu,
});

export function crearCopias(hablar: Hablar, llaves: Emparejado['llaves'], yo: Yo) {
  /** Lo que ya se abrió mientras la página está abierta. */
  const abiertas = new Map<string, Archivos>();
  let guardando = false;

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
      if (llegaron.length === 0) throw new MandoOtra('Cambió mientras bajaba.');
      for (const [nombre, pieza] of llegaron) {
        hay.set(nombre, pieza);
        await ponerSiCabe('piezas', lugarDe(una, nombre), pieza);
      }
      faltan = faltan.filter(nombre => !hay.has(nombre));
    }
    return hay;
  }

  /** La que se dañó no se queda: la siguiente vez se pide otra. */
  async function abrirla(una: Vista, nombre: string, pieza: string, espera: EncabezadoPieza) {
    try {
      const dicho = await abrirPieza(llaves.vista, pieza, espera);
      // La que alguien cambió por otra no tiene su nombre.
      if (nombre !== MANIFIESTO && (await nombrePieza(llaves.vista, espera, dicho)) !== nombre)
        throw new Error('no es la pieza que dice el manifiesto');
      return dicho;
    } catch (error) {
      await quitar('piezas', lugarDe(una, nombre));
      throw error;
    }
  }

  async function manifiestoDe(una: Vista): Promise<{ dicho: Dicho; archivos: Archivo[] }> {
    const pieza = (await traer(una, [MANIFIESTO])).get(MANIFIESTO)!;
    const espera = { ...encabezadoDe(MANIFIESTO, una), v: Number(una.version) };
    const dicho = JSON.parse(enLetra(await abrirla(una, MANIFIESTO, pieza, espera)));
    return { dicho, archivos: Array.isArray(dicho.archivos) ? dicho.archivos : [] };
  }

  async function abrir(una: Vista, cuales: readonly Archivo[]): Promise<Archivos> {
    const traidas = await traer(una, piezasDe(cuales));
    const pares = cuales.map(async ({ piezas, ruta, tipo }) => {
      const encabezado = encabezadoDe(tipo, una);
      const partes = piezas.map(nombre => abrirla(una, nombre, traidas.get(nombre)!, encabezado));
      return [ruta, await new Blob(await Promise.all(partes)).text()] as const;
    });
    return Object.fromEntries(await Promise.all(pares));
  }

  async function comprobado(): Promise<Comprobado> {
    const sabido = await leer('sabido', 'copias');
    return sabido && 'enteras' in sabido ? sabido : { versiones: {}, enteras: {} };
  }

  /** Esa versión o, si no se puede leer, la última que llegó entera, con su hora. */
  async function laQueSeLea<T>(una: Vista, leerla: (cual: Vista) => Promise<T>): Promise<T> {
    try {
      return await leerla(una);
    } catch (error) {
      const entera = (await comprobado()).enteras[claveDe(una)];
      if (error instanceof SinAcceso || !entera || entera.version === una.version) throw error;
      return leerla(conLosDe(una, entera));
    }
  }

  /** Con su resumen, que es lo que se cuenta de ella sin abrirla. */
  async function conResumen(una: Vista): Promise<Vista> {
    // El nombre de su compu viene de la nube con una llave que aquí no está; el manifiesto lo trae también.
    const { compu_nombre: _, ...suya } = una;
    const error = porSuLlave(una, yo);
    if (error) return { ...suya, error };
    try {
      return await laQueSeLea(suya, async cual => {
        const { archivos, dicho } = await manifiestoDe(cual);
        const resumen = archivos.filter(({ ruta }) => ruta === RESUMEN);
        const compu = esRegistro(dicho.compu) ? dicho.compu : {};
        return {
          ...cual,
          // La que firmó su compu: la nube no hace pasar por nueva una de antes.
          ...(typeof dicho.mandada === 'string' &&
            dicho.mandada < String(cual.hora) && { hora: dicho.mandada }),
          ...(typeof dicho.empresa === 'string' && { nombre: dicho.empresa }),
          ...(typeof compu.nombre === 'string' && { compu_nombre: compu.nombre }),
          notas: archivos.flatMap(({ ruta, tipo }) =>
            tipo === 'nota' && !vaParaElAsistente(ruta) ? [ruta] : [],
          ),
          resumen: JSON.parse((await abrir(cual, resumen))[RESUMEN] ?? '{}'),
        };
      });
    } catch (error) {
      if (error instanceof SinAcceso) throw error;
      return { ...suya, error: error instanceof SinSenal ? NO_LLEGA : NO_SE_ABRIO };
    }
  }

  const conSuResumen = async (vistas: readonly Vista[]): Promise<Vista[]> =>
    lasQueSeLeen(await Promise.all(vistas.map(conResumen)));

  /** Qué es en el despacho lo dice la lista, también la guardada: de ahí sale qué se le ofrece. */
  const conSuPapel = (dicho: Lista & { yo?: unknown }) => {
    if (esRegistro(dicho.yo)) Object.assign(yo, dicho.yo);
  };

  /** Como la dijo la nube, sin abrir nada. */
  async function laUltima(): Promise<Lista | null> {
    const sabido = await leer('sabido', 'lista');
    return sabido && 'lista' in sabido ? sabido.lista : null;
  }

  async function guardada(): Promise<Lista | null> {
    const lista = await laUltima();
    if (lista) conSuPapel(lista);
    return lista && { ...lista, vistas: await conSuResumen(lista.vistas) };
  }

  /** Las que no se han abierto también se leen sin señal, si la persona no cuida sus datos; lo de antes se borra. */
  async function guardarParaDespues(vistas: readonly Vista[]): Promise<void> {
    const { connection } = navigator as { connection?: { saveData?: boolean } };
    const { enteras: antes, versiones } = await comprobado();
    const enteras: Comprobado['enteras'] = {};
    const sirven = new Set<string>();
    for (const una of vistas) {
      const clave = claveDe(una);
      const suyas = [una, ...(antes[clave] ? [antes[clave]] : [])];
      // La que no baja no detiene a las demás, y de ella sigue sirviendo la de antes.
      for (const cual of suyas)
        try {
          const piezas = piezasDe((await manifiestoDe(cual)).archivos);
          versiones[clave] = Math.max(versiones[clave] ?? 0, Number(cual.version));
          for (const pieza of [MANIFIESTO, ...piezas]) sirven.add(lugarDe(cual, pieza));
          if (!connection?.saveData) await traer(cual, piezas);
          // En un celular lleno, lo que se trajo no quedó.
          const hay = new Set(await claves('piezas'));
          if (![MANIFIESTO, ...piezas].every(pieza => hay.has(lugarDe(cual, pieza)))) continue;
          enteras[clave] = cual;
          break;
        } catch (error) {
          if (error instanceof SinAcceso) throw error;
        }
    }
    await ponerSiCabe('sabido', 'copias', { enteras, versiones });
    for (const lugar of await claves('piezas'))
      if (!sirven.has(lugar)) await quitar('piezas', lugar);
  }

  async function lista(): Promise<Lista> {
    try {
      const dicho = (await hablar('POST', '/v1/vistas', {})) as Dicho & Lista;
      conSuPapel(dicho);
      const { enteras, versiones } = await comprobado();
      // Una más vieja que la que ya se vio no es la de hoy, diga lo que diga la lista.
      const hoy = dicho.vistas.flatMap(una => {
        const clave = claveDe(una);
        if (Number(una.version) >= (versiones[clave] ?? 0)) return [una];
        return enteras[clave] ? [conLosDe(una, enteras[clave])] : [];
      });
      // El nombre de las que no han llegado va cifrado con una llave que aquí no está.
      const lista = { ...dicho, vistas: hoy, sin_copia: [] };
      await ponerSiCabe('sabido', 'lista', { lista });
      // Una vuelta a la vez: la que borra lo de antes no se lleva lo que otra acaba de bajar.
      if (!guardando) {
        guardando = true;
        void guardarParaDespues(hoy.filter(una => !porSuLlave(una, yo)))
          .catch(() => {})
          .finally(() => {
            guardando = false;
          });
      }
      return { ...lista, vistas: await conSuResumen(hoy) };
    } catch (error) {
      if (!(error instanceof SinSenal)) throw error;
      return { vistas: [], ...(await guardada()), sin_red: true };
    }
  }

  async function abrirEntera(vista: Vista): Promise<CopiaAbierta> {
    const deEsta = lugarDe(vista, MANIFIESTO);
    const archivos =
      abiertas.get(deEsta) ?? (await abrir(vista, (await manifiestoDe(vista)).archivos));
    abiertas.set(deEsta, archivos);
    return { vista, archivos };
  }

  return {
    laUltima,
    guardada,
    lista,
    abrir: (una: Vista): Promise<CopiaAbierta> =>
      laQueSeLea(una, async vista => {
        try {
          return await abrirEntera(vista);
        } catch (error) {
          if (!(error instanceof MandoOtra)) throw error;
          // La lista que la persona ve es de hace un minuto: se abre la de hoy, y no la de días antes que siga aquí.
          const { vistas } = await lista();
          const hoy = vistas.find(otra => claveDe(otra) === claveDe(una));
          if (!hoy) throw error;
          return abrirEntera(hoy);
        }
      }),
  };
}
