// La gente del despacho para la página: la nube dice quién es y qué le toca a cada quien.
import { miNombre } from '../../../cimientos/nube/principal/config.ts';
import * as cuenta from '../../../cimientos/nube/principal/cuenta.ts';
import type { Nube } from '../../../cimientos/nube/principal/nube.ts';
import type { Respuestas } from '../../../cimientos/puente/comun/tabla.ts';
import { vistaCompus } from '../comun/compus.ts';
import { papelDe } from '../comun/papel.ts';
import { vistaPersonas } from '../comun/personas.ts';
import type { gente as tabla } from '../comun/puente.ts';
import * as nube from './operaciones.ts';

export interface Piezas {
  nube: Pick<Nube, 'configNube' | 'archivoNube' | 'ultimaCuenta'>;
  /** Alguien se fue, tiene otro papel o ya se llama de otro modo. */
  cambioLaGente: () => void;
  /** La nube contesta qué compus ya no entran: sin eso, en unos minutos aquí se les seguiría esperando. */
  informar: () => Promise<unknown>;
  /** El titular ya dijo su papel en esta compu, y anotar que lo dijo. */
  papelElegido: () => Promise<boolean>;
  elegirPapel: () => Promise<unknown>;
  /** Las auditorías del despacho, por su nombre. */
  auditorias: () => Promise<readonly { huella: string; nombre: string }[]>;
}

export function crearGente(piezas: Piezas): Omit<Respuestas<typeof tabla>, 'miNombre' | 'miLugar'> {
  const { configNube, archivoNube, ultimaCuenta } = piezas.nube;
  return {
    async personas() {
      const [r, conocidas] = await Promise.all([
        configNube().then(config => cuenta.personas(config)),
        piezas.auditorias().catch(() => []),
      ]);
      const datos = ultimaCuenta()?.datos;
      const copiaApagada = datos?.copia_socio === false;
      const papelElegido = await piezas.papelElegido();
      const vista = vistaPersonas(r, { papelElegido, copiaApagada, conocidas });
      if (!vista || 'error' in vista) return vista;
      if (!vista.soyTitular) return { ...vista, nombreTitular: datos?.nombre_titular ?? '' };
      return { ...vista, miNombre: await miNombre(archivoNube()) };
    },
    invitarPersona: async quien =>
      nube.invitar(
        await configNube(),
        'nombre' in quien ? { nombre: String(quien.nombre) } : { id: String(quien.id) },
      ),
    async bajaPersona(id) {
      const config = await configNube();
      if (!config) return { error: nube.SIN_NUBE };
      const { error } = await cuenta.baja(config, String(id));
      // Pudo ser el socio que firma la auditoría que se ve.
      piezas.cambioLaGente();
      return error ? { error } : { ok: true };
    },
    async papelPersona({ id, rol }) {
      const hecho = await nube.cambiarRol(await configNube(), String(id), papelDe(rol));
      piezas.cambioLaGente();
      // El papel ya cambió: si esto no se pudo anotar, sólo se le pregunta otra vez.
      if ('ok' in hecho && id === 'titular') await piezas.elegirPapel().catch(() => {});
      return hecho;
    },
    administraPersona: async ({ id, administra }) =>
      nube.cambiarAdministra(await configNube(), String(id), administra === true),
    async nombrePersona({ id, nombre }) {
      const hecho = await nube.nombrePersona(await configNube(), String(id), nombre);
      piezas.cambioLaGente();
      return hecho;
    },
    lugarPersona: async ({ id, lugar, noSe }) =>
      nube.cambiarLugar(await configNube(), { ...(id && { id: String(id) }), lugar, noSe: !!noSe }),
    async compus() {
      const [leidas, conocidas] = await Promise.all([
        configNube().then(nube.compus),
        piezas.auditorias().catch(() => []),
      ]);
      return vistaCompus(leidas, Date.now(), conocidas);
    },
    async quitarCompu(huella) {
      const config = await configNube();
      if (!config) return { error: nube.SIN_NUBE };
      const { error, titular, celulares } = await cuenta.quitarCompu(config, String(huella));
      if (error) return { error };
      void piezas.informar().catch(() => {});
      return {
        ok: true,
        ...(titular === true && { titular }),
        ...(typeof celulares === 'number' && celulares > 0 && { celulares }),
      };
    },
  };
}
