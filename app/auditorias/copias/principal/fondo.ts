// La primera copia de la carpeta del cliente sigue por su cuenta: una auditoría a la vez, en el orden en
// que se pidieron, y aunque se cierre la aplicación.
import { basename, join } from 'node:path';
import { PUENTE } from '../../../casa/comun/puente.ts';
import { Falta, puerta, Roto } from '../../../cimientos/carpetas/principal/puerta.ts';
import { ultimoEjercicio } from '../../../cimientos/nucleo/comun/altas.ts';
import { esRegistro } from '../../../cimientos/nucleo/comun/formas.ts';
import type { Alta } from '../../../cimientos/nucleo/comun/registros.ts';
import { mensajeDe } from '../../../cimientos/nucleo/principal/aparte.ts';
import type { Base } from '../../../cimientos/nucleo/principal/base.ts';
import { crearCuaderno } from '../../../cimientos/nucleo/principal/cuaderno.ts';
import { avisar } from '../../../cimientos/nucleo/principal/estado.ts';
import { alFrente } from '../../../cimientos/nucleo/principal/ventana.ts';
import { avanceVacio } from '../comun/avance.ts';
import {
  avisoAlTerminar,
  type CopiaDeFondo,
  type CopiaInicial,
  copiando,
  type EstadoDeCopia,
  primeraCortada,
} from '../comun/fondo.ts';
import type { ComoAcabo } from '../comun/registros.ts';
import { type CopiarCarpeta, fallo, NO_SE_PUDO } from './copiar.ts';

const ESPERA_OCUPADA = 20_000;
const VECES = 30;
const NO_ACABABA = 'Otra copia de esta carpeta no terminaba: vuelve a copiarla en unos minutos.';
const YA_NO_ESTA = 'Esa auditoría ya no está en esta compu.';

type DeLaBase = Pick<
  Base,
  'abierta' | 'anotar' | 'datos' | 'estado' | 'foto' | 'linux' | 'notificar' | 'registro' | 'vive'
>;

interface Piezas extends DeLaBase {
  copiarCarpeta: CopiarCarpeta;
  /** La Mac no dejó leer la carpeta de la abierta. */
  alFaltarPermiso: () => void;
  /** El panel da otra vuelta. */
  otraVuelta: () => void;
  espera?: number;
}

interface Pendiente {
  trabajo: string;
  desde: string;
}

interface Entrada {
  copia: CopiaDeFondo;
  desde: string;
  /** Lo mismo mientras no cambie de estado: el panel no se vuelve a pintar por cada archivo. */
  corta: CopiaInicial;
  /** La carpeta cambió mientras se copiaba. */
  otraVez?: true;
}

const pendientesDe = (leido: unknown): Pendiente[] =>
  (Array.isArray(leido) ? leido : []).filter(
    uno => esRegistro(uno) && typeof uno.trabajo === 'string',
  );

export function crearFondo(piezas: Piezas) {
  const { abierta, anotar, copiarCarpeta, estado, foto, linux, notificar, registro, vive } = piezas;
  const { espera = ESPERA_OCUPADA } = piezas;
  const abrio = Date.now();
  const cuaderno = crearCuaderno(join(piezas.datos, 'copias_de_fondo.json'), pendientesDe);
  const entradas = new Map<string, Entrada>();

  function poner(trabajo: string, desde: string, retomada = false): Entrada {
    const copia: CopiaDeFondo = {
      ...avanceVacio(),
      ...{ trabajo, rol: 'cliente', estado: 'en_fila' },
      ...(retomada && { retomada: true }),
    };
    const entrada = { copia, desde, corta: cortaDe(copia) };
    entradas.set(trabajo, entrada);
    return entrada;
  }
  const cortaDe = ({ trabajo, rol, estado }: CopiaDeFondo): CopiaInicial => ({
    trabajo,
    rol,
    estado,
  });

  /** Guardar nunca detiene una copia: cortada, se reconoce por lo que dejó dicho. */
  const guardar = () =>
    cuaderno
      .cambiar(() =>
        [...entradas.values()]
          .filter(({ copia }) => copiando(copia))
          .map(({ copia, desde }) => ({ trabajo: copia.trabajo, desde })),
      )
      .catch(error => anotar(`copias: no se guardó su lista: ${mensajeDe(error)}`));

  function pasar(entrada: Entrada, cambio: Partial<CopiaDeFondo>): void {
    entrada.copia = { ...entrada.copia, ...cambio };
    entrada.corta = cortaDe(entrada.copia);
    avisar(estado, PUENTE.alFondoCopia, entrada.copia);
  }

  /** Lo que dejó pendiente la vez pasada cuenta desde el principio, aunque todavía no arranque. */
  let cargada: Promise<void> | null = null;
  const cargar = () => {
    cargada ??= foto ? Promise.resolve() : leerPendientes().catch(() => {});
    return cargada;
  };
  async function leerPendientes(): Promise<void> {
    const pendientes = await cuaderno.leer();
    const conocidas = registro.leerRegistro().recientes;
    for (const { trabajo, desde } of pendientes)
      if (!entradas.has(trabajo) && conocidas.includes(trabajo))
        poner(trabajo, typeof desde === 'string' ? desde : new Date().toISOString(), true);
  }

  async function comoVa(trabajo: string): Promise<CopiaDeFondo | null> {
    await cargar();
    return entradas.get(trabajo)?.copia ?? null;
  }

  // --- Copiar

  async function altaDe(trabajo: string): Promise<Alta | string> {
    try {
      return await registro.exigirAlta(trabajo);
    } catch (error) {
      return error instanceof Falta || error instanceof Roto ? YA_NO_ESTA : mensajeDe(error);
    }
  }

  async function copiar(entrada: Entrada): Promise<ComoAcabo> {
    const { trabajo } = entrada.copia;
    for (let vez = 0; ; vez++) {
      const alta = await altaDe(trabajo);
      if (typeof alta === 'string') return fallo(alta);
      const acabo = await copiarCarpeta('cliente', trabajo, va => {
        entrada.copia = { ...entrada.copia, ...va };
      }).catch(() => fallo(NO_SE_PUDO));
      if (estado.saliendo) return acabo;
      if (entrada.otraVez) {
        delete entrada.otraVez;
        vez = -1;
      } else if (!acabo.ocupada) return acabo;
      else if (vez === VECES) return { ...acabo, error: NO_ACABABA };
      else await new Promise(listo => setTimeout(listo, espera));
    }
  }

  async function avisarFin({ trabajo, estado: fin }: CopiaDeFondo): Promise<void> {
    if (abierta() === trabajo && (await alFrente(estado))) return;
    const alta = await registro.leerAlta(trabajo);
    await notificar(avisoAlTerminar({ estado: fin }, alta?.empresa ?? basename(trabajo)));
  }

  async function hacer(entrada: Entrada): Promise<void> {
    const { trabajo } = entrada.copia;
    pasar(entrada, { estado: 'copiando' });
    const acabo = await copiar(entrada);
    // Al salir no falló: se queda apuntada y sigue al volver a abrir.
    if (estado.saliendo) return;
    pasar(entrada, { estado: acabo.ok ? 'lista' : 'fallo', ...acabo });
    await guardar();
    const fin = acabo.ok
      ? `lista (${acabo.resultado?.archivos ?? 0} archivos)`
      : acabo.sinPermiso
        ? 'sin permiso para leerla'
        : 'no terminó';
    anotar(`copias: la carpeta del cliente de «${basename(trabajo)}», de fondo: ${fin}`);
    if (abierta() === trabajo) {
      if (acabo.sinPermiso) piezas.alFaltarPermiso();
      piezas.otraVuelta();
    }
    await avisarFin(entrada.copia).catch(() => {});
  }

  let corriendo = false;
  async function correr(): Promise<void> {
    if (corriendo) return;
    corriendo = true;
    try {
      while (!estado.saliendo) {
        const sigue = [...entradas.values()].find(({ copia }) => copia.estado === 'en_fila');
        if (!sigue) return;
        await hacer(sigue);
      }
    } finally {
      corriendo = false;
    }
  }

  // --- Lo que se cortó

  /** Las que se cortaron sin quedar apuntadas, las haya empezado quien sea. */
  async function buscarCortadas(): Promise<void> {
    for (const { trabajo, alta } of await registro.auditoriasDeLaCompu()) {
      if (entradas.has(trabajo) || alta.ejemplo) continue;
      const espejo = alta.ejercicios?.[ultimoEjercicio(alta) ?? '']?.espejos?.cliente;
      if (!espejo) continue;
      const dicho = await puerta
        .leerJson(join(espejo, '_control', 'estado.json'))
        .catch(() => null);
      const copia = esRegistro(dicho) && esRegistro(dicho.copia) ? dicho.copia : {};
      // En Windows el proceso es de Linux: su número no dice nada aquí.
      const sigue = linux.activo() ? () => false : vive;
      if (!primeraCortada(copia as EstadoDeCopia, abrio, sigue)) continue;
      poner(trabajo, new Date().toISOString(), true);
      anotar(
        `copias: la carpeta del cliente de «${basename(trabajo)}» se había cortado; sigue sola`,
      );
    }
  }

  let retomado = false;

  return {
    comoVa,
    /** La de esa auditoría mientras no acaba: nadie más toca esa carpeta. */
    async copiaInicialDe(trabajo: string): Promise<CopiaDeFondo | null> {
      const copia = await comoVa(trabajo);
      return copiando(copia) ? copia : null;
    },
    async copiaInicialCorta(trabajo: string): Promise<CopiaInicial | null> {
      return copiando(await comoVa(trabajo)) ? entradas.get(trabajo)!.corta : null;
    },
    async copiarDeFondo(trabajo: string): Promise<CopiaDeFondo> {
      await cargar();
      const antes = entradas.get(trabajo)?.copia;
      if (copiando(antes)) return antes;
      const entrada = poner(trabajo, new Date().toISOString());
      await guardar();
      pasar(entrada, {});
      void correr();
      return entrada.copia;
    },
    /** La carpeta es otra: la copia en marcha no acaba sin haber copiado la nueva. */
    cambioLaCarpeta(trabajo: string): void {
      const entrada = entradas.get(trabajo);
      if (entrada?.copia.estado === 'copiando') entrada.otraVez = true;
    },
    /** Una vez, en cuanto hay con qué. */
    async retomar(): Promise<void> {
      if (retomado || foto || !estado.ventana || (linux.activo() && !linux.listo())) return;
      retomado = true;
      await cargar();
      await buscarCortadas();
      await guardar();
      for (const entrada of entradas.values())
        if (entrada.copia.estado === 'en_fila') pasar(entrada, {});
      void correr();
    },
  };
}

export type Fondo = ReturnType<typeof crearFondo>;
