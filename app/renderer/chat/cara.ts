// Enciende lo que se ve del chat: su columna, sus mensajes y donde se escribe.
import { alCambiarLetra } from '../marco/letra.ts';
import { ponerVecinos } from '../piezas/vecinos.ts';
import { iniciarCabeza } from './cabeza.ts';
import { iniciarColumna } from './columna.ts';
import { iniciarCopiar } from './copiar.ts';
import { listaPlegada, vigilarAncho, volverAPartir } from './cortos.ts';
import { iniciarLugar } from './lugar.ts';
import { iniciarRedactar } from './redactar.ts';
import { iniciarSeleccion } from './seleccion.ts';
import { iniciarTerminos } from './termino.ts';

export function iniciarCara(): void {
  ponerVecinos({ listaPlegada });
  iniciarCopiar();
  iniciarSeleccion();
  iniciarCabeza();
  iniciarColumna();
  iniciarLugar();
  iniciarRedactar();
  iniciarTerminos();
  vigilarAncho();
  alCambiarLetra(volverAPartir);
}
