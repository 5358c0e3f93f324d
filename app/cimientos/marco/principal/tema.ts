import { join } from 'node:path';
import type { Base } from '../../nucleo/principal/base.ts';
import type { Da } from '../../nucleo/principal/tema.ts';
import { crearLetra } from './letra.ts';

export function letra({ base }: { base: Base }) {
  const { foto, datos, estado, sistema } = base;
  const { VAREMO_FOTO_LETRA, VAREMO_FOTO_TEXTO } = sistema.entorno;
  const { respuestas, ...suya } = crearLetra({
    archivo: foto ? null : join(datos, 'apariencia.json'),
    ...(foto && { inicial: { letra: VAREMO_FOTO_LETRA, texto: VAREMO_FOTO_TEXTO } }),
    ventana: () => estado.ventana,
  });
  return { ...suya, da: { respuestas } satisfies Da };
}
