// Un despacho que lleva la auditoría de una empresa, año con año, en las carpetas que cada quien escoge: lo que cada compu le dice a
// la nube, como lo dice la aplicación.
import assert from 'node:assert/strict';
import { partes } from '../../app/cimientos/nube/principal/config.ts';
import { huellaDe } from '../../app/cimientos/nube/principal/huellas.ts';
import { cifrarNombre } from '../../app/cimientos/nube/principal/nombres.ts';
import { contestar } from './atender.ts';
import type { Despacho } from './datos.ts';
import { conservarLoDeAntes } from './despacho/conservar.ts';
import type { Almacen } from './distancia/almacen.ts';
import { fundar, TITULAR } from './fundar.ts';
import { DIA, fechaDe, Rechazo } from './pedido.ts';

/** Siempre los mismos, con la misma semilla. */
export function crearAzar(semilla: number) {
  let n = semilla * 2654435761;
  const uno = () => {
    n = (Math.imul(n ^ (n >>> 15), 2246822519) + 374761393) | 0;
    return (n >>> 8) / 2 ** 24;
  };
  return { uno, de: <T>(lista: readonly T[]): T => lista[Math.floor(uno() * lista.length)]! };
}

interface Puesto {
  quien: string;
  desde: string;
}

/** La carpeta de un equipo, con lo que ahí queda dicho. */
export interface Carpeta {
  ejercicio: string;
  senas: Set<string>;
  firma: Puesto | null;
  revisa: Puesto | null;
  reparto: string | null;
  cerrada?: true;
  /** Alguien de ella apagó alguna vez sus copias, éste o el año pasado. */
  apagada?: boolean;
}

export interface Persona {
  id: string;
  rol: 'socio' | 'encargado' | null;
  acceso: string;
  compu: string;
  /** La seña de su carpeta de trabajo y la del equipo, por año. */
  lleva: Map<string, { mia: string; en: Carpeta }>;
}

/** Lo que guardó una versión de antes, y quién es cada quien: la primera persona es la titular. */
export interface Guardado {
  despacho: object;
  huella: string;
  nombre: string;
  gente: { id: string; rol: string | null; compu: string }[];
}
/** Ahí sólo queda la huella del de cada quien. */
const deEntonces = ({ gente }: Guardado) =>
  gente.map((una, n) => ({ ...una, rol: una.rol as Persona['rol'], acceso: `acceso ${n}` }));

function enMemoria(): Almacen {
  const copias = new Map<string, Map<string, string>>();
  return {
    guardar(cual, pieza, dicho) {
      copias.set(cual, (copias.get(cual) ?? new Map()).set(pieza, dicho));
    },
    leer: (cual, pieza) => copias.get(cual)?.get(pieza) ?? null,
    piezas: cual => [...(copias.get(cual)?.keys() ?? [])],
    dejar(cual, piezas) {
      const quedan = [...(copias.get(cual) ?? [])].filter(([pieza]) => piezas.includes(pieza));
      copias.delete(cual);
      if (quedan.length > 0) copias.set(cual, new Map(quedan));
    },
    cuales: () => [...copias.keys()],
  };
}

const HORA = { papeles: 1, revisados: 1, medidos: 1, segundos_revision: 3600, segundos_agente: 0 };

export function crearDespacho(semilla: number, guardado?: Guardado) {
  const azar = crearAzar(semilla);
  const { despacho, configuraciones } = guardado
    ? { despacho: structuredClone(guardado.despacho) as Despacho, configuraciones: {} }
    : fundar();
  conservarLoDeAntes(despacho);
  const almacen = enMemoria();
  let ahora = Date.parse('2027-01-20T12:00:00Z');
  let numero = 0;
  const nuevo = (letras = 32) => `c${(++numero).toString(16).padStart(letras - 1, '0')}`;

  function pedir(de: { acceso: string; compu: string } | null, ruta: string, cuerpo: object = {}) {
    ahora += 1000;
    const [cual, busca] = ruta.split('?') as [string, string?];
    try {
      const contesta = contestar({
        ruta: cual,
        despacho,
        almacen,
        cuerpo: { ...cuerpo },
        envio: null,
        ahora,
        acceso: de?.acceso,
        compu: de?.compu ?? null,
        publicadas: '',
        parametros: new URLSearchParams(busca),
      });
      return { codigo: 200, dicho: JSON.parse(JSON.stringify(contesta)) };
    } catch (error) {
      if (error instanceof Rechazo) return { codigo: error.codigo, dicho: JSON.parse('{}') };
      throw error;
    }
  }
  function entrar(id: string): Pick<Persona, 'acceso' | 'compu'> {
    const { invitacion } = pedir(titular, 'POST /v1/personas/invitar', { id }).dicho;
    const { acceso } = pedir(null, 'POST /v1/invitacion', { invitacion }).dicho;
    const suyo = { acceso, compu: nuevo() };
    pedir(suyo, 'GET /v1/cuenta');
    return suyo;
  }

  const ROLES = [
    'socio',
    'socio',
    'encargado',
    'encargado',
    'encargado',
    null,
    null,
    null,
  ] as const;
  const [licencia, llave] = guardado ? [] : partes(configuraciones[TITULAR]!.licencia);
  const nombre = guardado?.nombre ?? cifrarNombre(llave!, 'Una')!;
  const huella = guardado?.huella ?? huellaDe(llave!, 'empresa', 'una');
  const suya = { id: 'titular', rol: 'socio', acceso: licencia ?? '', compu: nuevo() } as const;
  const [titular = suya, ...demas] = guardado ? deEntonces(guardado) : [];
  const gente = guardado
    ? demas.map((una): Persona => ({ ...una, lleva: new Map() }))
    : ROLES.map((rol, lugar): Persona => {
        const { id } = pedir(titular, 'POST /v1/personas', { nombre: `Persona ${lugar}` }).dicho;
        const suyo = entrar(id);
        pedir(titular, 'POST /v1/personas/rol', { id, rol });
        return { id, rol, ...suyo, lleva: new Map() };
      });
  pedir(titular, 'POST /v1/personas/rol', { id: 'titular', rol: 'socio' });
  pedir(titular, 'POST /v1/vistas/copia', { prender: true });

  /** Lo que dice su compu, con lo que halló en la carpeta del equipo, y una hora de trabajo en cada una. */
  function anunciar(quien: Persona, mas: object[] = []) {
    const llevadas = [...quien.lleva.values()];
    const auditorias = llevadas.map(({ en }) => ({
      huella,
      ejercicio: en.ejercicio,
      nombre,
      identidad: nombre,
      carpetas: nombre,
      ...(en.firma && { firma: en.firma.quien, firma_desde: en.firma.desde }),
      ...(en.revisa && { revisa: en.revisa.quien, revisa_desde: en.revisa.desde }),
      ...(en.cerrada && { cerrada: true }),
    }));
    const senas = llevadas.map(({ mia, en }) => {
      en.senas.add(mia);
      return [`${huella} ${en.ejercicio}`, [...en.senas]];
    });
    const dicho = { auditorias: [...auditorias, ...mas], senas: Object.fromEntries(senas) };
    assert.equal(pedir(quien, 'POST /v1/auditorias/anunciar', dicho).codigo, 200);
    for (const { en } of llevadas) {
      const cual = { empresa: huella, ejercicio: en.ejercicio, compu: quien.compu };
      const { version = 0 } = pedir(quien, 'POST /v1/vistas/como-esta', cual).dicho;
      const copia = { ...cual, version: version + 1, epoca: 1, manifiesto: 'eA==', piezas: [] };
      const cerrado = en.cerrada === true;
      const { codigo } = pedir(quien, 'POST /v1/vistas/publicar', { ...copia, cerrado });
      assert.equal(codigo, 200);
      pedir(quien, 'POST /v1/tiempo', { ...cual, ...HORA, nombre });
    }
  }
  return {
    anunciar,
    azar,
    despacho,
    entrar,
    fecha: () => fechaDe(ahora),
    gente,
    huella,
    nombre,
    nuevo,
    pasan(dias: number) {
      ahora += dias * DIA;
    },
    pedir,
    titular,
  };
}
