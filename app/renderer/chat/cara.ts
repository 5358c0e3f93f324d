// Enciende lo que se ve del chat: su columna, sus mensajes y donde se escribe.
import { alCambiarLetra } from '../marco/letra.ts';
import { ponerVecinos } from '../piezas/vecinos.ts';
import { iniciarRedactar } from './caja/redactar.ts';
import { iniciarCabeza } from './columna/cabeza.ts';
import { iniciarColumna } from './columna/columna.ts';
import { iniciarCopiar } from './mensajes/copiar.ts';
import { iniciarLugar } from './mensajes/lugar.ts';
import { iniciarSeleccion } from './mensajes/seleccion.ts';
import { listaPlegada, vigilarAncho, volverAPartir } from './texto/cortos.ts';
import { iniciarTerminos } from './texto/termino.ts';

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
