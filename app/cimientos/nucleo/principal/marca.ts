// La marca de cada corrida (`sesion.json`) y por qué se cerró cada vez (`cierres.json`): con ellas la
// aplicación sabe, al abrir, si la última vez se cayó o si la compu se apagó.
import { uptime } from 'node:os';
import { join } from 'node:path';
import { esRegistro } from '../comun/formas.ts';
import type { Anotar } from './aparte.ts';
import { escribirEnteroYa, escribirSiSePuede, leerJsonYa, quitarSiSePuede } from './archivos.ts';
import {
  alAbrir,
  anotar,
  avisaLaX,
  type Cierres,
  conLaXVista,
  type MarcaDeCorrida,
  MOTIVOS,
  type Motivo,
} from './cierres.ts';
import type { Estado } from './estado.ts';

interface Piezas {
  datos: string;
  version: string;
  /** Sólo la aplicación instalada lleva la cuenta: una prueba cortada a la mitad no es una falla. */
  vigila: boolean;
  estado: Estado;
  anotar: Anotar;
  /** Al salir se instala una versión nueva. */
  seInstala: () => boolean;
  ahora?: () => number;
  /** Cuánto lleva prendida la compu, en milisegundos. */
  prendida?: () => number;
  /** En Windows, desde cuándo está la persona en su sesión: ahí nadie avisa que se acaba. Null si no se supo. */
  enSesionDesde?: (() => Promise<number | null>) | undefined;
}

export type Marca = ReturnType<typeof crearMarca>;

function registroDe<T extends object>(archivo: string): T | null {
  const leido = leerJsonYa(archivo);
  return esRegistro(leido) ? (leido as T) : null;
}

const CIERRES = 'cierres.json';
/** Los de la aplicación que guarda lo suyo en esa carpeta. */
export const leerCierresDe = (datos: string): Cierres =>
  registroDe<Cierres>(join(datos, CIERRES)) ?? {};

export function crearMarca(piezas: Piezas) {
  const { datos, version, vigila, estado } = piezas;
  const { ahora = Date.now, prendida = () => uptime() * 1000 } = piezas;
  const archivoMarca = join(datos, 'sesion.json');
  let actual: MarcaDeCorrida | null = null;

  const leerCierres = () => leerCierresDe(datos);
  const guardarCierres = (cierres: Cierres) =>
    escribirSiSePuede(join(datos, CIERRES), JSON.stringify(cierres, null, 1));

  function marcar(cambio: Partial<MarcaDeCorrida>): void {
    if (!actual) return;
    actual = { ...actual, ...cambio };
    try {
      escribirEnteroYa(archivoMarca, JSON.stringify(actual));
    } catch {
      // Con el disco lleno quedaría la de antes, que diría que se cayó.
      if (actual.limpia) quitarSiSePuede(archivoMarca);
    }
  }

  const fecha = () => new Date(ahora()).toISOString();

  /** Por qué acabó la vez anterior; de una falla, contesta su marca. */
  async function comoAcabo(
    anterior: NonNullable<ReturnType<typeof alAbrir>>,
    marca: Partial<MarcaDeCorrida> | null,
  ) {
    let { motivo } = anterior;
    if (motivo === 'falla' && piezas.enSesionDesde) {
      const desde = await piezas.enSesionDesde();
      // Sin saberlo, sólo es una falla si ella misma dejó dicho su error.
      const acaboSuSesion = desde === null ? !marca?.error : desde > anterior.ahora.getTime();
      if (acaboSuSesion) motivo = 'sesion';
    }
    guardarCierres(anotar(leerCierres(), motivo, anterior));
    return motivo === 'falla' ? marca : null;
  }

  return {
    leerCierres,

    /** Al abrir: anota cómo acabó la vez anterior, si acabó mal, y empieza la marca de ésta. */
    abrirSesion(): void {
      if (!vigila) return;
      const arranque = ahora() - prendida();
      const marca = registroDe<Partial<MarcaDeCorrida>>(archivoMarca);
      const anterior = alAbrir(marca, { arranque });
      if (anterior) estado.seCayo = comoAcabo(anterior, marca);
      const inicio = fecha();
      actual = { inicio, latido: inicio, version, limpia: false };
      marcar({});
    },

    latido: () => marcar({ latido: fecha() }),
    error: (mensaje: string) => marcar({ error: mensaje.slice(0, 300) }),

    /** Se apaga la compu o se cierra la cuenta de la persona: puede que no haya tiempo de más. */
    seApaga(motivo: Motivo): void {
      estado.motivoSalida = motivo;
      marcar({ limpia: true, apagado: true });
    },

    /** Lo último al salir. */
    cerrar(): void {
      marcar({ limpia: true });
      if (!vigila) return;
      const motivo = estado.motivoSalida ?? 'persona';
      const abierta = actual ? ahora() - Date.parse(actual.inicio) : undefined;
      const cierre = { ahora: new Date(ahora()), version, abierta };
      const actualiza = motivo !== 'actualizacion' && piezas.seInstala();
      guardarCierres(anotar(leerCierres(), motivo, { ...cierre, actualiza }));
      piezas.anotar(`cierre: ${MOTIVOS[motivo]}`);
    },

    faltaAvisarLaX: () => avisaLaX(leerCierres()),
    xVista: () => guardarCierres(conLaXVista(leerCierres(), new Date(ahora()))),
  };
}
