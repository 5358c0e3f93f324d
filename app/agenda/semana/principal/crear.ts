// La hoja de la semana: lo de las auditorías de esta compu, que contesta su programa, y lo de las copias que ya bajan
// para «Del despacho».

import type { WhoAmI } from '../../../cimientos/nube/comun/registros.ts';
import { hacePapeles, noEsEncargado, noFirma } from '../../../cimientos/nube/comun/yo.ts';
import { registros } from '../../../cimientos/nucleo/comun/formas.ts';
import type {
  AuditListEntry,
  ListaDeAuditorias,
} from '../../../cimientos/nucleo/comun/registros.ts';
import type { Respuestas } from '../../../cimientos/puente/comun/tabla.ts';
import { comoTrabajo, type Trabajo } from '../../../cimientos/puente/comun/trabajo.ts';
import { noSeLeyo } from '../../agenda/comun/sin_leer.ts';
import { abiertos, type DeEstaCompu } from '../../agenda/principal/de_esta_compu.ts';
import { type Copia, conLasDemas, desdeCopias, desdeLocales, type Mias } from '../comun/fuentes.ts';
import { hoja } from '../comun/hoja.ts';
import type { semana as tabla } from '../comun/puente.ts';
import type { WeekAudit } from '../comun/registros.ts';

type DeLasDemas = { vistas: readonly Copia[] } & Mias;
const NINGUNA: DeLasDemas = { vistas: [] };
const SIN_LAS_DEMAS = 'Todavía no llega lo de las auditorías de otras compus: falta aquí.';

interface Piezas {
  prendida: () => boolean;
  deEstaCompu: (forzar: boolean) => Promise<DeEstaCompu>;
  listaAuditorias: () => Promise<Pick<ListaDeAuditorias, 'auditorias'>>;
  yo: () => Promise<WhoAmI | null>;
  /** Las copias de las demás compus, y cuáles auditorías viven en ésta; null si no se pudieron traer. */
  copias: (forzar: boolean) => Promise<DeLasDemas | null>;
  /** Se sabe también sin las copias. */
  laLlevanVarios: (trabajo: Trabajo) => boolean;
  ahora?: () => number;
}

/** Lo que falta en la hoja, dicho; null si no falta nada. */
function loQueFalta(faltan: readonly AuditListEntry[], todas: number): string | null {
  if (faltan.length === 0) return null;
  const cuales = noSeLeyo(faltan.map(({ empresa }) => empresa));
  // La que no se encuentra sale de su última copia, si dejó una en la nube.
  if (faltan.some(({ existe }) => !existe)) return `${cuales}: puede faltar aquí.`;
  if (faltan.length === todas)
    return 'No se pudo leer lo de las auditorías de esta compu: falta aquí.';
  return `${cuales}: falta aquí.`;
}

/** De una que no se ha podido leer no se sabe cuáles son. */
const susAnos = (una: AuditListEntry) => (una.ejercicios.length > 0 ? abiertos(una) : [null]);

function sinSemana({ empresa, trabajo }: AuditListEntry, ejercicio: string | null): WeekAudit {
  const suya = comoTrabajo(trabajo, ejercicio);
  return {
    clave: `local:${suya}`,
    titulo: [empresa, ejercicio].filter(Boolean).join(', '),
    porque: 'local',
    local: true,
    semana: null,
    abrir: { trabajo: suya },
    vieja: null,
  };
}

export function crearSemana(piezas: Piezas) {
  /** Las de esta compu, y lo que no se pudo leer de ellas. */
  async function lasDeAqui(forzar: boolean) {
    const { antes, dicho, trabajos } = await piezas.deEstaCompu(forzar);
    const { auditorias } = await piezas.listaAuditorias();
    const suyas = auditorias.filter(({ trabajo }) => trabajos.includes(trabajo));
    // Sin respuesta vale lo último que se supo de ellas.
    const dichas = (dicho ?? antes)?.auditorias;
    const lista = registros(dichas);
    const leidas = suyas.map(una => {
      const locales = desdeLocales({
        auditorias: lista
          .filter(({ trabajo }) => trabajo === una.trabajo)
          .map(dicha => ({ ...dicha, trabajo: una.trabajo })),
      });
      return locales.length > 0 ? locales : susAnos(una).map(uno => sinSemana(una, uno));
    });
    const faltan = suyas.filter((_, i) => !leidas[i]!.some(({ semana }) => semana));
    return { auditorias: leidas.flat(), falta: loQueFalta(faltan, suyas.length) };
  }

  const respuestas: Respuestas<typeof tabla> = {
    async semana(d) {
      if (!piezas.prendida()) return { prendida: false };
      const forzar = d?.forzar === true;
      const [yo, traidas, { auditorias, falta }] = await Promise.all([
        piezas.yo(),
        piezas.copias(forzar).catch(() => null),
        lasDeAqui(forzar),
      ]);
      const copias = traidas ?? NINGUNA;
      const hoy = new Date((piezas.ahora ?? Date.now)());
      return hoja(
        [
          ...conLasDemas(auditorias, copias.vistas, copias).map(una =>
            una.abrir && 'trabajo' in una.abrir && piezas.laLlevanVarios(una.abrir.trabajo)
              ? { ...una, varias: true }
              : una,
          ),
          ...desdeCopias(copias.vistas, copias, hoy),
        ],
        {
          personaId: yo?.personaId ?? null,
          nombre: yo?.nombre ?? null,
          noFirma: noFirma(yo),
          auxiliar: hacePapeles(yo),
          noEsEncargado: noEsEncargado(yo),
        },
        hoy,
        { falta: [falta, !traidas && SIN_LAS_DEMAS].filter(Boolean).join(' ') || null },
      );
    },
  };
  return { respuestas };
}
