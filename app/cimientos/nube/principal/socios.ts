// Quiénes son socios del despacho hoy. De quien firmaba una auditoría y se fue, o ya tiene otro papel, se le pregunta a
// alguien quién sigue.
import { esRegistro } from '../../nucleo/comun/formas.ts';
import type { CloudConfig, Socio } from '../comun/registros.ts';
import { preguntar } from './cuenta.ts';

export type SociosLeidos = { lista: Socio[] } | { error?: string };

async function leerSocios(config: CloudConfig | null): Promise<SociosLeidos> {
  const por = 'No se pudo saber quiénes son socios del despacho';
  const { datos, error } = await preguntar(config, { ruta: '/v1/socios', por, lista: 'socios' });
  if (!datos) return error === undefined ? {} : { error };
  const dichos = (datos.socios as unknown[]).filter(esRegistro).filter(({ id }) => id);
  return {
    lista: dichos.map(({ id, nombre }) => ({ id: String(id), nombre: String(nombre ?? '') })),
  };
}

export interface Socios {
  /** Los pregunta otra vez; sin respuesta, quedan los que se sabían. */
  socios(): Promise<SociosLeidos>;
  /** Como se supo la última vez: es la misma lista mientras nadie entre, salga ni cambie de nombre. */
  sociosDeHoy(): readonly Socio[] | null;
  /** Mientras no se sepa, quien firma sigue firmando. */
  sigueSiendoSocio(id: string): boolean;
}

/** `alCambiar`: entró o salió uno, o se llama distinto. */
export function crearSocios(
  configNube: () => Promise<CloudConfig | null>,
  alCambiar: () => void,
): Socios {
  let sabidos: readonly Socio[] | null = null;
  return {
    async socios() {
      const dichos = await leerSocios(await configNube());
      const lista = 'lista' in dichos && dichos.lista.toSorted((a, b) => (a.id < b.id ? -1 : 1));
      if (lista && JSON.stringify(lista) !== JSON.stringify(sabidos)) {
        const antes = sabidos;
        sabidos = lista;
        if (antes) alCambiar();
      }
      return dichos;
    },
    sociosDeHoy: () => sabidos,
    sigueSiendoSocio: id => sabidos?.some(uno => uno.id === id) ?? true,
  };
}
