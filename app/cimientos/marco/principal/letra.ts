// Guarda el tamaño de la aplicación y el de su letra, y se los pone a la ventana.
import type { Ventana } from '../../../../escritorio/tipos.ts';
import { escribirEntero, leerJsonYa } from '../../nucleo/principal/archivos.ts';
import type { Respuestas } from '../../puente/comun/tabla.ts';
import {
  type Atajo,
  alAtajo,
  factor,
  normalizar,
  normalizarTexto,
  paraVer,
  type Tamano,
  type Texto,
  type TextSizeView,
} from '../comun/letra.ts';
import type { marco } from '../comun/puente.ts';

interface Opciones {
  /** Dónde se guardan; sin archivo sólo valen mientras la aplicación está abierta. */
  archivo: string | null;
  /** Con qué tamaños empezar en vez de leer el archivo (al fotografiarse). */
  inicial?: { letra?: unknown; texto?: unknown };
  ventana: () => Pick<Ventana, 'destruida' | 'ponerZoom' | 'decir'> | null;
}

export interface Letra {
  leerLetra(): Tamano;
  leerTexto(): Texto;
  ponerLetra(valor: unknown): TextSizeView;
  ponerTexto(valor: unknown): TextSizeView;
  /** La persona usó el atajo de crecer, achicar o volver al de siempre. */
  atajo(cual: Atajo): void;
  respuestas: Pick<Respuestas<typeof marco>, 'letra' | 'ponerLetra' | 'ponerTexto'>;
}

export function crearLetra({ archivo, inicial, ventana }: Opciones): Letra {
  let actual: { letra: Tamano; texto: Texto } | null = null;
  let escribiendo = Promise.resolve();

  function leer() {
    if (actual) return actual;
    const guardado = inicial ?? (archivo && (leerJsonYa(archivo) as Opciones['inicial'])) ?? {};
    const { letra, texto } = Object(guardado);
    actual = { letra: normalizar(letra), texto: normalizarTexto(texto) };
    return actual;
  }

  /** Uno tras otro: el último tamaño es el que queda en el disco. */
  function guardar(): void {
    if (!archivo) return;
    const contenido = JSON.stringify(leer());
    escribiendo = escribiendo.then(() => escribirEntero(archivo, contenido)).catch(() => {});
  }

  function cambiar(nuevo: Partial<{ letra: Tamano; texto: Texto }>): TextSizeView {
    actual = { ...leer(), ...nuevo };
    guardar();
    const vista = paraVer(actual.letra, actual.texto);
    const abierta = ventana();
    if (abierta && !abierta.destruida) {
      if (nuevo.letra) void abierta.ponerZoom(factor(nuevo.letra)).catch(() => {});
      abierta.decir('letra:cambio', vista);
    }
    return vista;
  }

  const ponerLetra = (valor: unknown) => cambiar({ letra: normalizar(valor) });
  const ponerTexto = (valor: unknown) => cambiar({ texto: normalizarTexto(valor) });

  return {
    leerLetra: () => leer().letra,
    leerTexto: () => leer().texto,
    ponerLetra,
    ponerTexto,
    atajo: cual => void ponerLetra(alAtajo(leer().letra, cual)),
    respuestas: {
      letra: () => paraVer(leer().letra, leer().texto),
      ponerLetra,
      ponerTexto,
    },
  };
}
