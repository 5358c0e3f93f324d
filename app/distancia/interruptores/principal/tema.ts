import type { Nube } from '../../../cimientos/nube/principal/nube.ts';
import type { ListaDeAuditorias } from '../../../cimientos/nucleo/comun/registros.ts';
import type { Base } from '../../../cimientos/nucleo/principal/base.ts';
import type { Da } from '../../../cimientos/nucleo/principal/tema.ts';
import { crearInterruptores } from './crear.ts';
import { ejemplo } from './ejemplo.ts';

interface Necesita {
  base: Base;
  nube: Nube;
  auditorias: { listaAuditorias(): Promise<ListaDeAuditorias> };
  copiasDelDespacho: {
    cambioLaCopia(prendida: boolean): void;
    publicarVista(trabajos: string[], forzar: boolean): Promise<unknown>;
  };
  reparto: { vueltaEquipo(): Promise<unknown> };
}

export function interruptores(casa: Necesita) {
  const { base, nube } = casa;
  const respuestas = crearInterruptores({
    programa: base.programa,
    leerAlta: base.registro.leerAlta,
    nube,
    auditorias: () => casa.auditorias.listaAuditorias(),
    alCambiar: prendida => casa.copiasDelDespacho.cambioLaCopia(prendida),
    publicar: trabajo => void casa.copiasDelDespacho.publicarVista([trabajo], true).catch(() => {}),
    avisar: () => casa.reparto.vueltaEquipo(),
  });
  return { da: { respuestas, ejemplo } satisfies Da };
}
