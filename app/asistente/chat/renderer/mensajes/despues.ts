// Lo que se picó y no se pudo, cuando la persona ya está en otra cosa: se dice en el chat y, si ya ve otra auditoría u
// otro de sus años, con el nombre de la suya.
//
//   const siYaSeFue = paraDecirDespues();            al picar
//   const dicho = await varemo.guardar(pedido);
//   if (actual !== esta && 'error' in dicho) siYaSeFue(`La nota no se guardó. ${dicho.error}`);

import { visor } from '../../../../cimientos/panel/renderer/visor.ts';
import { alReiniciar } from '../estado.ts';
import { agregar } from './burbujas.ts';

/** Lo que tarda en abrir la auditoría a la que se va. */
const SE_VA_MS = 10_000;

let recientes: { texto: string; t: number }[] = [];

const alChat = (texto: string) => void agregar('aviso', texto);

export function paraDecirDespues(): (frase: string) => void {
  const suya = visor;
  return frase => {
    const yaVeOtra = suya !== null && visor?.trabajo !== suya.trabajo;
    const texto = yaVeOtra ? `En “${suya.empresa}”, ejercicio ${suya.ejercicio}: ${frase}` : frase;
    recientes = [
      ...recientes.filter(({ t }) => t > Date.now() - SE_VA_MS),
      { texto, t: Date.now() },
    ];
    alChat(texto);
  };
}

// El chat se vacía cuando la otra auditoría ya abrió: lo que se dijo mientras se queda.
alReiniciar(() =>
  queueMicrotask(() => {
    for (const { texto, t } of recientes) if (t > Date.now() - SE_VA_MS) alChat(texto);
  }),
);
