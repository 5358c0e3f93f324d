// El avance como cuenta: lo aprobado es lo que selló una persona, mientras nadie lo haya cambiado.
import { dirname, join } from 'node:path';
import { Repuesto } from '../../carpetas/principal/puerta.ts';
import { esRegistro } from '../../nucleo/comun/formas.ts';
import type { Anotar } from '../../nucleo/principal/aparte.ts';
import type { Avance } from '../../panel/comun/avance.ts';
import {
  cambioDe,
  compartida,
  deMemoria,
  desde,
  type Fuente,
  respuestaDe,
} from '../../panel/principal/fuentes.ts';
import { cadaRato } from '../../panel/principal/lecturas.ts';
import { preguntar } from '../../programas/principal/preguntar.ts';
import type { CorrerPrograma } from '../../programas/principal/tipos.ts';
import {
  type Comprobado,
  contarAprobados,
  dejaronDeEstarlo,
  type Sello,
} from '../comun/aprobados.ts';
import { sellosBuenos } from './sellados.ts';

const UN_DIA = 24 * 60 * 60_000;
const NADA: Comprobado = { cambiados: [], sinSaber: [] };

interface DeLosSellos {
  /** Null mientras no se alcanzan: lo sellado se ve como está escrito, y quien lo revisa dirá que no se sabe. */
  llaves: () => Promise<string[] | null>;
  recibir: (trabajo: string) => Promise<void>;
}

interface Piezas {
  sellados: Fuente<readonly Sello[]>;
  programa: CorrerPrograma;
  anotar: Anotar;
}

/** Donde queda lo que dice la gente: si alguien más le escribió, un programa lo regresa a como estaba. */
const DE_LA_GENTE = [
  'alta.json',
  'toma.json',
  'preguntas.json',
  'riesgos.json',
  'solicitudes.json',
  'respuestas_pendientes.jsonl',
  'mejoras.jsonl',
  'cuadre_final.json',
  'marcha.json',
  'auditable.json',
  'lecciones.json',
  'independencia_anual.json',
  'calidad.json',
  'incorrecciones.json',
  'pendientes.json',
  'correcciones.json',
];

const mismos = (a: readonly unknown[], b: readonly unknown[]) =>
  a.length === b.length && a.every((uno, i) => uno === b[i]);

/** Las carpetas donde está lo que se aprobó. */
const carpetasDe = (sellos: readonly Sello[]): string[] => [
  ...new Set(
    sellos.flatMap(({ que }) =>
      Object.keys(esRegistro(que.entregado) ? que.entregado : {}).map(ruta => dirname(ruta)),
    ),
  ),
];

/** Los sellos de la auditoría: otra lista sólo si cambió su registro. */
export function crearSellados({ llaves, recibir }: DeLosSellos): Fuente<readonly Sello[]> {
  let ultimo: { huella: string; sellos: readonly Sello[] } | null = null;
  const deHoy = deMemoria(llaves);
  return compartida(async vuelta => {
    const { trabajo, puerta, fallas } = vuelta;
    const suyas = await deHoy(vuelta);
    // La primera vez se sella lo que trae; después ya está hecho.
    if (suyas) await recibir(trabajo).catch(() => {});
    const datos = await puerta.datos(join(trabajo, '_control', 'sellos.jsonl'));
    const huella = JSON.stringify([trabajo, suyas, datos?.bytes, datos?.cambio]);
    if (ultimo?.huella !== huella) {
      const texto = datos && (await puerta.leer(join(trabajo, '_control', 'sellos.jsonl')));
      ultimo = { huella, sellos: sellosBuenos(texto ?? '', suyas) };
    }
    const repuestos = ultimo.sellos.findLast(({ decide }) => decide === 'reponer');
    if (repuestos && Date.now() - Date.parse(repuestos.fecha) < UN_DIA) fallas.push(new Repuesto());
    return ultimo.sellos;
  });
}

/** Lo que hay junto a lo aprobado: otra lista si algo cambió. */
function deSusCarpetas(sellos: Fuente<readonly Sello[]>): Fuente<unknown> {
  let ultimas: readonly unknown[] = [];
  const carpetas = desde([sellos], suyos => carpetasDe(suyos));
  return async vuelta => {
    const suyas = await carpetas(vuelta);
    const listas = await Promise.all(
      suyas.map(una => vuelta.puerta.listar(join(vuelta.trabajo, una)).catch(() => null)),
    );
    if (!mismos(listas, ultimas)) ultimas = listas;
    return ultimas;
  };
}

export const crearConSellos =
  (piezas: Piezas) =>
  (
    avance: Fuente<Avance | null>,
    ejercicio: Fuente<string | null>,
    alAcabar: () => void,
  ): Fuente<Avance | null> => {
    const { sellados: sellos } = piezas;
    /** Donde no contestó quien revisa sus archivos: de ésas no se sabe. */
    const calladas = new Set<string>();
    const revision = cadaRato(piezas.programa);
    const comprobado = respuestaDe<Comprobado>({
      cuando: [
        sellos,
        deSusCarpetas(sellos),
        revision.cuando,
        desde([avance, ejercicio, sellos], (dicho, anio, suyos) =>
          dicho && anio ? dejaronDeEstarlo(dicho, anio, suyos) : '',
        ),
      ],
      async correr(trabajo) {
        try {
          const { cambiados, sin_saber: sinSaber } = await preguntar(
            revision.programa,
            ['avance.py', 'cambiados', '--json'],
            trabajo,
          );
          if (!Array.isArray(cambiados) || !Array.isArray(sinSaber))
            throw new Error('No se supo si lo aprobado sigue como estaba.');
          calladas.delete(trabajo);
          return { cambiados, sinSaber };
        } catch (error) {
          calladas.add(trabajo);
          throw error;
        }
      },
      alAcabar,
      anotar: piezas.anotar,
    });
    /** Ni un papel donde se aprobaron: el avance se vació, y un programa lo sigue de como estaba antes. */
    const vacio = desde(
      [avance, ejercicio, sellos],
      (dicho, anio, suyos) =>
        !dicho?.papeles.length &&
        suyos.some(({ decide, que }) => decide === 'aprobar' && que.ejercicio === anio),
    );
    const asentado = respuestaDe({
      cuando: [sellos, vacio, ...DE_LA_GENTE.map(cambioDe)],
      async correr(trabajo) {
        await preguntar(piezas.programa, ['sellos.py', 'asentar', '--json'], trabajo);
        return true;
      },
      alAcabar,
      anotar: piezas.anotar,
    });
    const callo = deMemoria(trabajo => calladas.has(trabajo));
    return desde(
      [avance, ejercicio, sellos, comprobado, callo, asentado],
      (dicho, anio, suyos, sabido, sinRespuesta) => {
        const { cambiados, sinSaber } = sabido ?? NADA;
        const como = { cambiados, sinSaber: sinRespuesta ? ('todos' as const) : sinSaber };
        return dicho && anio ? contarAprobados(dicho, anio, suyos, como) : dicho;
      },
    );
  };
