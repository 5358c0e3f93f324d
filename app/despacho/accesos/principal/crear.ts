// Quién abrió cada auditoría. Cada compu anota sólo lo que pasó en ella y se lo manda a la nube; sin internet lo
// guarda, con su hora, y sale al volver.
import { hostname } from 'node:os';
import { join } from 'node:path';
import { identidad, plano } from '../../../cimientos/nube/comun/nombres.ts';
import type { CloudConfig } from '../../../cimientos/nube/comun/registros.ts';
import { esAuxiliar } from '../../../cimientos/nube/comun/yo.ts';
import { miNombre, partes } from '../../../cimientos/nube/principal/config.ts';
import { huellaDe, miHuellaCompu } from '../../../cimientos/nube/principal/huellas.ts';
import { descifrarNombre } from '../../../cimientos/nube/principal/nombres.ts';
import type { Nube } from '../../../cimientos/nube/principal/nube.ts';
import type { Alta } from '../../../cimientos/nucleo/comun/registros.ts';
import { crearCuaderno } from '../../../cimientos/nucleo/principal/cuaderno.ts';
import { MINUTO } from '../../../cimientos/nucleo/principal/reloj.ts';
import type { Respuestas } from '../../../cimientos/puente/comun/tabla.ts';
import type { AuditoriaConocida } from '../../encargados/comun/vista.ts';
import type { accesos as tabla } from '../comun/puente.ts';
import type { Envio } from '../comun/registros.ts';
import { vista, vistaAccesos } from '../comun/vista.ts';
import {
  type AccessEvent,
  agregar,
  esHuella,
  eventosDe,
  LOTE,
  losMandados,
  nombreDeCompu,
  PAUSA,
  PAUSA_MAX,
} from './cola.ts';
import * as laNube from './nube.ts';

/** Lo que tarda en mandarse lo que se acaba de anotar. */
const ENSEGUIDA = 1500;
const LOTES = 10;
const ANUNCIA_CADA = 30 * MINUTO;

export interface Piezas {
  datos: string;
  nube: Pick<Nube, 'archivoNube' | 'configNube' | 'esperarYo'>;
  leerAlta: (trabajo: string) => Promise<Alta | null>;
  /** El plugin no lo tiene apagado. */
  prendido: () => boolean;
  /** Le dice otra vez a la nube qué auditorías lleva esta compu. */
  anunciar: () => Promise<unknown>;
  auditoriasParaEquipos: () => Promise<readonly AuditoriaConocida[]>;
  /** Lo que se ve pudo cambiar. */
  alCambiar: () => void;
  /** Corre algo más tarde. */
  luego?: (ms: number, tarea: () => unknown) => unknown;
  ahora?: () => number;
  /** Cómo se llama esta compu en su red. */
  enLaRed?: string;
}

export function crearAccesos(piezas: Piezas) {
  const { nube, alCambiar, ahora = Date.now, enLaRed = hostname() } = piezas;
  const { luego = (ms, tarea) => setTimeout(tarea, ms).unref() } = piezas;
  const cola = crearCuaderno(
    join(piezas.datos, 'quien_abrio.json'),
    leido => ({ eventos: eventosDe(leido) }),
    { modo: 0o600 },
  );

  let envio: Envio = null;
  let mandando: Promise<void> | null = null;
  let pausa = PAUSA;
  /** Ya hay otro envío por venir. */
  let pronto = false;
  let anunciadas = Number.NEGATIVE_INFINITY;

  /** Sin que nadie lo espere: lo que no salga se vuelve a mandar. */
  const mandarSolo = () => void mandarAccesos().catch(() => {});

  /** La nube pide esperar: quizá todavía no sabe que esta compu lleva esa auditoría. */
  function otraVezPronto(): void {
    if (pronto) return;
    pronto = true;
    luego(pausa, () => {
      pronto = false;
      mandarSolo();
    });
    pausa = Math.min(2 * pausa, PAUSA_MAX);
    if (Math.abs(ahora() - anunciadas) <= ANUNCIA_CADA) return;
    anunciadas = ahora();
    void piezas.anunciar().catch(() => {});
  }

  async function mandarTodo(): Promise<void> {
    const config = await nube.configNube();
    if (!config) return;
    const esperan = new Set<string>();
    try {
      for (let van = 0; van < LOTES; van++) {
        const { eventos } = await cola.leer();
        const lote = eventos.filter(({ id }) => !esperan.has(id)).slice(0, LOTE);
        if (lote.length === 0) return;
        const salida = await laNube.mandarAccesos(config, lote);
        const llego = typeof salida === 'object' ? salida : null;
        const antes = envio;
        envio = llego ? null : salida === 'sin red' ? 'sin_red' : 'error';
        // Quien lo esté viendo deja de leer que no hay internet.
        if (antes === 'sin_red' && envio !== 'sin_red') alCambiar();
        const salieron = new Set(losMandados(lote, salida, ahora()).map(({ id }) => id));
        if (!llego && salieron.size === 0) return;
        for (const { id } of lote) if (!salieron.has(id)) esperan.add(id);
        if (salieron.size > 0)
          await cola.cambiar(suyos => ({
            eventos: suyos.eventos.filter(({ id }) => !salieron.has(id)),
          }));
        // También si la nube ya tenía lo mismo de hace un rato: aquí se veía por mandar. O si todavía no sabe que esta compu
        // la lleva: quien la miró antes de que se anotara no veía nada.
        alCambiar();
      }
    } finally {
      if (esperan.size > 0) otraVezPronto();
      else pausa = PAUSA;
    }
  }

  /** Varios a la vez son uno solo. */
  function mandarAccesos(): Promise<void> {
    mandando ??= mandarTodo().finally(() => {
      mandando = null;
    });
    return mandando;
  }

  /** Contesta si quedó guardado. */
  async function anotarAcceso(
    suyo: Pick<AccessEvent, 'que' | 'empresa' | 'compu'> & { cuando?: string },
  ): Promise<boolean> {
    if (!piezas.prendido() || !miHuellaCompu(await nube.configNube())) return false;
    const nuevo = { ...suyo, nombre_compu: nombreDeCompu(enLaRed) };
    try {
      await cola.cambiar(({ eventos }) => ({ eventos: agregar(eventos, nuevo, ahora()) }));
    } catch {
      return false;
    }
    luego(ENSEGUIDA, mandarSolo);
    return true;
  }

  /** Con qué la conoce la nube; null si no es del despacho, porque es la de prueba o la de ejemplo. */
  async function empresaDe(trabajo: string, llave: string): Promise<string | null> {
    const alta = await piezas.leerAlta(trabajo);
    if (!alta || alta.prueba || alta.ejemplo) return null;
    return huellaDe(llave, 'empresa', plano(identidad(alta)));
  }

  /** Esta compu abrió una de las que lleva. */
  async function anotarAperturaLocal(trabajo: string | null): Promise<void> {
    const config = trabajo === null ? null : await nube.configNube();
    const compu = miHuellaCompu(config);
    if (!config || !compu) return;
    const empresa = await empresaDe(trabajo!, partes(config.licencia)[1]);
    if (empresa) await anotarAcceso({ que: 'abrio', empresa, compu });
  }

  /** La nube ya sabe qué auditorías lleva esta compu: sale lo que esperaba por eso. */
  async function alAnunciar(): Promise<void> {
    try {
      if ((await cola.leer()).eventos.length > 0) await mandarAccesos();
    } finally {
      alCambiar();
    }
  }

  /** Quién abrió la de esa empresa; null si a esta persona no le toca verlo. */
  async function deUna(config: CloudConfig, empresa: string, { esCopia = false } = {}) {
    const [leido, yo] = await Promise.all([laNube.accesosDe(config, empresa), nube.esperarYo()]);
    // Sin respuesta de la nube, tampoco se le enseña a quien nunca lo ve.
    if (leido.error && yo && esAuxiliar({ yo })) return null;
    // Una copia la da la nube: si dice que no es de las suyas, es que ya no lo es.
    if (esCopia && leido.noPuede) return null;
    // Hasta ahora: lo que llegó a la nube mientras se leía sale una vez.
    const { eventos } = await cola.leer().catch(() => ({ eventos: [] }));
    const suyos = eventos.filter(una => una.empresa === empresa);
    if (suyos.length > 0 && !mandando && !pronto) mandarSolo();
    return vista(
      leido,
      empresa,
      {
        eventos: suyos,
        compu: miHuellaCompu(config),
        nombre: yo?.nombre ?? (await miNombre(nube.archivoNube())),
        // Si esta lectura llegó, sí hay internet.
        envio: envio === 'sin_red' && !leido.error ? null : envio,
      },
      ahora(),
    );
  }

  const respuestas: Respuestas<typeof tabla> = {
    async accesosDe(trabajo) {
      if (!piezas.prendido()) return null;
      const config = await nube.configNube();
      const empresa = config && (await empresaDe(trabajo, partes(config.licencia)[1]));
      return config && empresa ? deUna(config, empresa) : null;
    },
    async accesosDeCopia(dicha) {
      const config = piezas.prendido() ? await nube.configNube() : null;
      const empresa = String(dicha);
      return config && esHuella(empresa) ? deUna(config, empresa, { esCopia: true }) : null;
    },
    async accesos() {
      const config = await nube.configNube();
      const [conocidas, leido] = await Promise.all([
        piezas.auditoriasParaEquipos(),
        laNube.accesos(config),
      ]);
      const nombres = new Map(conocidas.map(({ huella, nombre }) => [huella, nombre]));
      const llave = config && partes(config.licencia)[1];
      return vistaAccesos(leido, nombres, cifrado => descifrarNombre(llave, cifrado), ahora());
    },
  };

  return {
    anotarAcceso,
    anotarAperturaLocal,
    mandarAccesos,
    alAnunciar,
    /** En esta compu ya trabaja otra persona: lo que abrió la de antes no sale a su nombre. */
    olvidarCola: () => cola.cambiar(() => ({ eventos: [] })),
    respuestas,
  };
}
