import { soloVer } from '../../../cimientos/panel/renderer/copia.ts';
import { repintarVisor } from '../../../cimientos/panel/renderer/visor.ts';
import { pintarSiguiente } from '../../../papeles/revision/renderer/el_que_sigue.ts';
import { alCambiarPedidos } from '../../mirar/renderer/pedidos.ts';
import { alCambiarDecisiones, iniciarMisDecisiones } from './mias.ts';
import { pintarDecisiones } from './seccion.ts';

export function iniciarADistancia(): void {
  alCambiarDecisiones(pintarDecisiones);
  // En una copia, cada cosa dice cómo va lo que se decidió de ella. Sus papeles se ponen al día solos.
  alCambiarDecisiones(
    () => soloVer && repintarVisor('pendientes', 'visitas', 'correcciones', 'antes'),
  );
  // Lo que se dice después de aprobar uno sigue a lo que pase mientras.
  alCambiarDecisiones(pintarSiguiente);
  alCambiarPedidos(pintarSiguiente);
  iniciarMisDecisiones();
}
