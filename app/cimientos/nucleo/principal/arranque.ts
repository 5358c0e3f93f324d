// Lo que pasa desde que la aplicación abre hasta que su ventana carga.
import type { Escritorio, Ventana } from '../../../../escritorio/tipos.ts';
import type { Linux } from '../../linux/principal/tipos.ts';
import type { Respuestas, Tabla } from '../../puente/comun/tabla.ts';
import type { Abierta } from './abriendo.ts';
import { type Anotar, aparte } from './aparte.ts';
import type { Bitacora } from './bitacora.ts';
import { atenderPeticiones, crearEsperarLinux } from './peticiones.ts';
import { andar, type Ritmo } from './reloj.ts';
import type { Sistema } from './sistema.ts';
import { crearVentana, type PiezasDeVentana } from './ventana.ts';

interface Piezas<T extends Tabla> extends PiezasDeVentana {
  escritorio: PiezasDeVentana['escritorio'] & Pick<Escritorio, 'al'>;
  sistema: Pick<Sistema, 'plataforma'>;
  linux: Linux;
  /** «Abriendo Varemo…», que ya se está abriendo. Al fotografiarse no hay. */
  abriendo: Promise<Abierta> | null;
  conocida: (trabajo: unknown) => boolean;
  auditorias: { retomar(): Promise<void> };
  marca: PiezasDeVentana['marca'] & {
    abrirSesion(): void;
    seApaga(motivo: 'apagado' | 'sesion'): void;
  };
  bitacora: Bitacora;
  anotar: Anotar;
  /** Por qué no se puede guardar en esta compu, si no se puede. */
  sinDatos: () => string | null;
  avisarAuditorias: () => void;
  /** Todo lo que cruza entre la página y este proceso, y quién lo contesta. */
  tabla: T;
  respuestas: Respuestas<T>;
  ejemplos: Partial<Respuestas<T>>;
  /** Lo que se quita antes de que haya página. */
  limpiezas: readonly (() => unknown)[];
  ritmo: Ritmo;
  /** Algo más que encargarle a la ventana. */
  alNacer?: (ventana: Ventana) => void;
}

export async function arrancar<T extends Tabla>(piezas: Piezas<T>): Promise<void> {
  const { escritorio, estado, linux, marca, salida, abriendo, anotar } = piezas;
  const { foto } = piezas.interruptores;

  escritorio.al('apagado', () => {
    marca.seApaga(piezas.sistema.plataforma === 'win32' ? 'sesion' : 'apagado');
    estado.saliendo = true;
    void salida.salir();
  });

  if (linux.activo()) {
    void linux.revisar();
    linux.mantenerDespierto();
  }
  await Promise.all(piezas.limpiezas.map(paso => aparte(paso, anotar)));
  await piezas.auditorias.retomar();
  // Si ya se está cerrando, su marca se quedaría como la de una que se cayó.
  if (estado.saliendo) return;
  marca.abrirSesion();

  const esperarLinux = crearEsperarLinux(linux);
  const contestar = atenderPeticiones({
    ...piezas,
    ejemplos: foto ? piezas.ejemplos : {},
    // Las de las fotos no están en esta compu.
    conocida: trabajo => foto || piezas.conocida(trabajo),
    esperarLinux,
    // Casi todo dice sólo que no se pudo; que el disco se llenó lo dice la lista, a la vista de todo.
    alFallar: () => void (piezas.sinDatos() && piezas.avisarAuditorias()),
  });
  await crearVentana(piezas, abriendo, ventana => {
    ventana.atender(contestar);
    ventana.alMensaje((canal, texto) => {
      if (canal === 'anotar') anotar(`pantalla: ${String(texto ?? '').slice(0, 300)}`);
    });
    andar(piezas.ritmo, { ...piezas, ventana, esperarLinux });
    piezas.alNacer?.(ventana);
  });
}
