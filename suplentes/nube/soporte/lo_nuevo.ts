// Lo que cambió en cada versión. A cada despacho se le dice cuáles cambios pidió; de los que pidieron otros,
// nada. Si junto a las versiones publicadas hay un `lo_nuevo.json`, vale ése.
import { join } from 'node:path';
import { esRegistro, textos } from '../../../app/cimientos/nucleo/comun/formas.ts';
import { leerJsonYa } from '../../../app/cimientos/nucleo/principal/archivos.ts';
import type { WhatsNewEntry } from '../../../app/soporte/actualizar/comun/registros.ts';
import { version } from '../../../package.json';
import { DIA, diaDe, type Pedido } from '../pedido.ts';

/** `atiende`: los folios de los comentarios de donde salió, de todos los despachos. */
export interface Publicado extends Pick<WhatsNewEntry, 'fecha' | 'version' | 'titulo' | 'texto'> {
  atiende?: string[];
}

const deSiempre = (ahora: number): Publicado[] => [
  {
    fecha: diaDe(ahora - 10 * DIA),
    version,
    atiende: ['C-001'],
    titulo: 'La hora de la noche la escoges tú',
    texto: 'En “Tu cuenta” se dice a qué hora se actualizan solas las compus del despacho.',
  },
  {
    fecha: diaDe(ahora - 10 * DIA),
    version,
    titulo: 'El respaldo se prueba solo',
    texto: 'Cada mes se regresa a una carpeta aparte, para ver que sirva.',
  },
];

export function loNuevo({ despacho, publicadas, ahora }: Pedido): { lo_nuevo: WhatsNewEntry[] } {
  const dichos = leerJsonYa(join(publicadas, 'lo_nuevo.json'));
  const lista: Publicado[] = Array.isArray(dichos) ? dichos.filter(esRegistro) : deSiempre(ahora);
  return {
    lo_nuevo: lista.map(({ atiende, ...una }) => {
      const folios = (despacho.comentarios ?? [])
        // Lo que se publicó antes no pudo salir de un comentario de después.
        .filter(({ folio, fecha }) => textos(atiende).includes(folio) && fecha < `${una.fecha}T~`)
        .map(({ folio }) => folio);
      return { ...una, tuya: folios.length > 0, folios };
    }),
  };
}
