import { nucleo } from '../comun/puente.ts';
import { avisar, type Estado } from './estado.ts';

const JUNTOS = 150;

/** La lista cambió: la página la pide otra vez. Varios cambios juntos son un solo aviso. */
export function crearAvisarAuditorias(estado: Estado): () => void {
  let reloj: NodeJS.Timeout | undefined;
  return () => {
    clearTimeout(reloj);
    reloj = setTimeout(() => avisar(estado, nucleo.alAuditorias), JUNTOS);
  };
}
