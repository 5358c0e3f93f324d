// Lo que un programa acaba de anotar llega con el panel un momento después. Lo demás del panel cambia a cada rato: que se
// pinte no quiere decir que ya llegó.
//
//   const llega = esperarOtro(() => visor?.cuadre?.fecha);   // al picar
//   if (await llega()) decir('Listo: la lista ya está al día.');
import { laQueSeVe } from '../../../cimientos/panel/renderer/en_esta.ts';
import { alPintarVisor } from '../../../cimientos/panel/renderer/visor.ts';

/** Lo más que se espera. */
const LO_QUE_TARDA = 20_000;

const esperan = new Set<() => void>();
alPintarVisor(() => {
  for (const mirar of esperan) mirar();
});

/** `fecha` es la de lo último que se anotó. Contesta si llegó otro en la misma auditoría. */
export function esperarOtro(fecha: () => string | null | undefined): () => Promise<boolean> {
  const [trabajo, antes] = [laQueSeVe(), fecha()];
  return () =>
    new Promise(listo => {
      const acabar = (llego: boolean) => {
        clearTimeout(espera);
        esperan.delete(mirar);
        listo(llego);
      };
      const mirar = () => {
        if (laQueSeVe() !== trabajo) acabar(false);
        else if (fecha() !== antes) acabar(true);
      };
      const espera = setTimeout(() => acabar(false), LO_QUE_TARDA);
      esperan.add(mirar);
      mirar();
    });
}
