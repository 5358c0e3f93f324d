// Lo que se picó y no se pudo, cuando la persona ya está en otra cosa: se dice en el chat y, si ya ve otra auditoría u
// otro de sus años, con el nombre de la suya.
//
//   const siYaSeFue = paraDecirDespues();            al picar
//   const dicho = await varemo.guardar(pedido);
//   if (actual !== esta && 'error' in dicho) siYaSeFue(`La nota no se guardó. ${dicho.error}`);

import { abierta, enUnaAuditoria, visor } from '../../../../cimientos/panel/renderer/visor.ts';
import { decirSinChat, mostrarChat, ponerSinChat, sinChat } from '../columna/columna.ts';
import { alReiniciar } from '../estado.ts';
import { agregar } from './burbujas.ts';

/** Lo más que tarda en abrir la auditoría a la que se va. */
const SE_VA_MS = 120_000;
/** Lo que tarda en leerse. Después no se repite: lo que la persona haya hecho ya lo pudo cambiar. */
const SE_LEE_MS = 10_000;

interface Dicho {
  de: typeof visor;
  frase: string;
  t: number;
  /** Cuándo se volvió a decir, en la que abrió después. */
  otraVez?: number;
}
let recientes: Dicho[] = [];

/** El chat es de la abierta, aunque se vea la copia de otra. */
function decir({ de, frase }: Dicho, esDeOtra = abierta?.trabajo !== de?.trabajo): void {
  const conCual = de ? `En “${de.empresa}”, ejercicio ${de.ejercicio}: ${frase}` : frase;
  agregar('aviso', esDeOtra ? conCual : frase);
  if (sinChat()) decirSinChat(conCual);
}

export function paraDecirDespues(): (frase: string) => void {
  // Quien ya lo leyó puede estar picando lo mismo: si ahora queda, arriba no se sigue leyendo que no.
  if (!recientes.some(({ t }) => t > Date.now() - SE_LEE_MS)) ponerSinChat('');
  // En la lista del despacho no se pica nada de ninguna.
  const de = enUnaAuditoria() ? visor : null;
  return frase => {
    const dicho = { de, frase, t: Date.now() };
    recientes = [...recientes.filter(({ t }) => t > dicho.t - SE_VA_MS), dicho];
    // Escondido, la persona creería que sí quedó.
    mostrarChat(true);
    decir(dicho);
  };
}

// El chat se vacía cuando la otra auditoría ya abrió: lo que se dijo mientras se vuelve a decir ahí.
alReiniciar(() =>
  queueMicrotask(() => {
    const ahora = Date.now();
    for (const dicho of recientes) {
      dicho.otraVez ??= ahora;
      if (dicho.t > ahora - SE_VA_MS && dicho.otraVez > ahora - SE_LEE_MS) decir(dicho, true);
    }
  }),
);
