// Quién lleva las auditorías de un despacho inventado, para las fotos: nada le llega a la nube.
import type { Respuestas } from '../../../cimientos/puente/comun/tabla.ts';
import type { encargados as tabla } from '../comun/puente.ts';
import { type AuditoriaConocida, type Encargado, vista } from '../comun/vista.ts';

const DISTRIBUIDORA = 'a'.repeat(32);
const COMERCIAL = 'b'.repeat(32);
const SERVICIOS = 'c'.repeat(32);

export const AUDITORIAS: readonly AuditoriaConocida[] = [
  { huella: DISTRIBUIDORA, nombre: 'Distribuidora Ejemplo', local: true },
  { huella: COMERCIAL, nombre: 'Comercial Muestra', local: true },
  { huella: SERVICIOS, nombre: 'Servicios Modelo' },
];

const ENCARGADAS: readonly Encargado[] = [
  { id: 'p1', nombre: 'Ana Solís' },
  { id: 'p5', nombre: 'Mariana Cordero' },
];

/**
 * A function and not a constant: each call builds a new `encargados`, so what one scene edits
 * doesn't reach the next reset.
 */
const deSiempre = () => ({
  auditorias: AUDITORIAS,
  personas: ENCARGADAS,
  encargados: { [DISTRIBUIDORA]: 'p1', [COMERCIAL]: 'p5' } as Record<string, string>,
  /** Null es en todas. */
  cambiaEn: null as string[] | null,
  /** La nube no recibe el cambio. */
  falla: null as string | null,
});

/** Lo que una escena de fotos puede cambiar. */
export const foto = deSiempre();
/**
 * Copies onto the same object instead of replacing it, because whoever imported `foto` holds that
 * reference.
 */
export const comoSiempre = (): void => void Object.assign(foto, deSiempre());

export const ejemplo: Respuestas<typeof tabla> = {
  encargados() {
    const { auditorias, personas, encargados, cambiaEn } = foto;
    // With `cambiaEn` null the key is left out altogether; an empty list does travel, since it
    // isn't the same as all of them.
    const datos = { encargados, personas, cambia: true, ...(cambiaEn && { cambia_en: cambiaEn }) };
    return vista({ datos }, auditorias);
  },
  guardarEncargados(cambio) {
    if (foto.falla) return { error: foto.falla };
    const quedan = { ...foto.encargados };
    // The list counts as complete: first the person loses what they had, then gets the chosen
    // ones, even if someone else had them. From the starting data, p1 with [COMERCIAL] loses
    // DISTRIBUIDORA and takes COMERCIAL from p5.
    if ('empresas' in cambio) {
      for (const [empresa, quien] of Object.entries(quedan))
        if (quien === cambio.persona) delete quedan[empresa];
      for (const empresa of cambio.empresas) quedan[empresa] = cambio.persona;
    } else if (cambio.persona) quedan[cambio.empresa] = cambio.persona;
    else delete quedan[cambio.empresa];
    foto.encargados = quedan;
    return { ok: true, encargados: quedan };
  },
};
