// Un descuido del programa no tira la aplicación: se anota, se dice una vez y sigue.
import { type Escritorio, SE_FUE } from '../../../../escritorio/tipos.ts';
import type { Anotar } from './aparte.ts';
import type { Estado } from './estado.ts';
import type { Marca } from './marca.ts';

interface Piezas {
  estado: Estado;
  escritorio: Pick<Escritorio, 'preguntar'>;
  marca: Pick<Marca, 'error'>;
  anotar: Anotar;
}

export function crearAlFallar({ estado, escritorio, marca, anotar }: Piezas) {
  let diciendo = false;

  return (error: unknown): void => {
    const { message, stack } =
      error instanceof Error ? error : { message: String(error), stack: '' };
    anotar(`error de la app: ${message}`);
    marca.error(message);
    console.error(stack || message);
    // Tocar tarde una ventana que ya se fue no es algo que la persona deba leer, y menos al salir.
    if (diciendo || estado.saliendo || message.includes(SE_FUE)) return;
    diciendo = true;
    escritorio
      .preguntar({
        tipo: 'error',
        mensaje: 'Varemo tuvo un error',
        detalle: stack || message,
        botones: ['Seguir'],
        porOmision: 0,
        alCerrar: 0,
      })
      .catch(() => {})
      .finally(() => {
        diciendo = false;
      });
  };
}

/** Ningún error suelto acaba con el proceso. */
export function atraparErrores(piezas: Piezas): void {
  const alFallar = crearAlFallar(piezas);
  process.on('uncaughtException', alFallar);
  process.on('unhandledRejection', alFallar);
  // La terminal desde la que se abrió pudo cerrarse: que ahí nadie lea no es otro error, y decirlo ahí tampoco se podría.
  for (const salida of [process.stdout, process.stderr]) salida.on('error', () => {});
}
