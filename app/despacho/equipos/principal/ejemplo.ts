// Los equipos de un despacho inventado, para las fotos: nada le llega a la nube.
import { cifrarNombre, descifrarNombre } from '../../../cimientos/nube/principal/nombres.ts';
import type { Respuestas } from '../../../cimientos/puente/comun/tabla.ts';
import { AUDITORIAS, foto as deEncargados } from '../../encargados/principal/ejemplo.ts';
import type { PersonaDeLaNube } from '../../gente/comun/registros.ts';
import { foto as deGente, ejemploPersonas } from '../../gente/principal/ejemplo.ts';
import type { equipos as tabla } from '../comun/puente.ts';
import { vistaEquipos } from '../comun/vista.ts';

const LLAVE = 'llave-de-ejemplo';
const [PRIMERA, SEGUNDA, TERCERA] = AUDITORIAS.map(({ huella }) => huella) as [
  string,
  string,
  string,
];

const deSiempre = () => ({
  equipos: [
    {
      id: 'e00000001',
      nombre: cifrarNombre(LLAVE, 'Equipo Norte'),
      personas: ['p1'],
      empresas: [PRIMERA, TERCERA],
    },
    {
      id: 'e00000002',
      nombre: cifrarNombre(LLAVE, 'Los de servicios'),
      personas: ['p2'],
      empresas: [SEGUNDA],
    },
  ],
  /** Null es la de siempre. */
  gente: null as PersonaDeLaNube[] | null,
  /** La nube no recibe el cambio. */
  falla: null as string | null,
});

/** Lo que una escena de fotos puede cambiar. */
export const foto = deSiempre();
export const comoSiempre = (): void => void Object.assign(foto, deSiempre());

export const ejemplo: Respuestas<typeof tabla> = {
  equipos: () =>
    vistaEquipos(
      { datos: { equipos: foto.equipos } },
      deEncargados.auditorias,
      { datos: { personas: foto.gente ?? ejemploPersonas(deGente.caso).personas } },
      cifrado => descifrarNombre(LLAVE, cifrado),
    ),
  guardarEquipo(pedido) {
    if (foto.falla) return { error: foto.falla };
    const { id = `e${String(foto.equipos.length + 1).padStart(8, '0')}` } = pedido;
    if ('quitar' in pedido) foto.equipos = foto.equipos.filter(una => una.id !== id);
    else {
      const { nombre, personas, empresas } = pedido;
      const equipo = { id, nombre: cifrarNombre(LLAVE, nombre), personas, empresas };
      const antes = foto.equipos.findIndex(una => una.id === id);
      foto.equipos.splice(antes < 0 ? foto.equipos.length : antes, 1, equipo);
    }
    return { ok: true, id };
  },
};
