// Los equipos del despacho los guarda la nube, que decide con ellos quién ve qué. Su nombre viaja cifrado.
import { nombreLimpio } from '../../../cimientos/nube/comun/palabras.ts';
import type { CloudConfig } from '../../../cimientos/nube/comun/registros.ts';
import { partes } from '../../../cimientos/nube/principal/config.ts';
import * as cuenta from '../../../cimientos/nube/principal/cuenta.ts';
import { cifrarNombre, descifrarNombre } from '../../../cimientos/nube/principal/nombres.ts';
import { esRegistro, textos } from '../../../cimientos/nucleo/comun/formas.ts';
import type { Respuestas } from '../../../cimientos/puente/comun/tabla.ts';
import type { AuditoriaConocida } from '../../encargados/comun/vista.ts';
import { conLoQueCambio } from '../../gente/comun/juntar.ts';
import type { ConError } from '../../gente/comun/registros.ts';
import { mandar, SIN_NUBE } from '../../gente/principal/operaciones.ts';
import type { equipos as tabla } from '../comun/puente.ts';
import { type EquipoPorGuardar, loQueLeFalta, vistaEquipos } from '../comun/vista.ts';

export interface Piezas {
  configNube: () => Promise<CloudConfig | null>;
  auditoriasParaEquipos: () => Promise<readonly AuditoriaConocida[]>;
  /** Sin eso, de la que falta no se sabe si ya no está. */
  seConocenTodas: () => boolean;
}

const NO_SE_GUARDO = 'No se pudo guardar el equipo';

type DelEquipo = Pick<EquipoPorGuardar, 'nombre' | 'personas' | 'empresas'>;

/** La nube lo toma completo, y alguien más lo pudo cambiar mientras se escogía. */
async function conLoDeAhora(
  config: CloudConfig,
  { id, habia }: EquipoPorGuardar,
  queda: DelEquipo,
): Promise<ConError<DelEquipo>> {
  if (!id || !habia) return queda;
  const { datos, error } = await cuenta.equipos(config, undefined, NO_SE_GUARDO);
  if (!datos) return { error: error ?? NO_SE_GUARDO };
  const hoy = (datos.equipos as unknown[]).filter(esRegistro).find(uno => uno.id === id);
  // Si ya no está, la nube lo dice.
  if (!hoy) return queda;
  const juntar = (cual: 'personas' | 'empresas') =>
    conLoQueCambio(textos(hoy[cual]), { habia: textos(habia[cual]), queda: queda[cual] });
  const deHoy =
    queda.nombre === habia.nombre && descifrarNombre(partes(config.licencia)[1], hoy.nombre);
  return {
    nombre: deHoy || queda.nombre,
    personas: juntar('personas'),
    empresas: juntar('empresas'),
  };
}

async function guardarEquipo(
  config: CloudConfig | null,
  pedido: EquipoPorGuardar | { id: string; quitar: true },
): Promise<ConError<{ ok: true; id: string }>> {
  if (!config) return { error: SIN_NUBE };
  const alaNube = async (cuerpo: object): Promise<ConError<{ ok: true; id: string }>> => {
    const por = 'quitar' in pedido ? 'No se pudo quitar el equipo' : NO_SE_GUARDO;
    const r = await mandar(config, { ruta: '/v1/equipos', cuerpo, por });
    return 'error' in r ? r : { ok: true, id: String(r.datos.id) };
  };
  if ('quitar' in pedido) return alaNube({ id: String(pedido.id), quitar: true });
  const { id } = pedido;
  const equipo = await conLoDeAhora(config, pedido, {
    nombre: nombreLimpio(pedido.nombre),
    personas: textos(pedido.personas),
    empresas: textos(pedido.empresas),
  });
  if ('error' in equipo) return equipo;
  const error = loQueLeFalta(equipo);
  if (error) return { error };
  const nombre = cifrarNombre(partes(config.licencia)[1], equipo.nombre);
  return alaNube({ ...(id && { id: String(id) }), ...equipo, nombre });
}

export function crearEquipos({
  configNube,
  auditoriasParaEquipos,
  seConocenTodas,
}: Piezas): Respuestas<typeof tabla> {
  return {
    async equipos() {
      const config = await configNube();
      const [conocidas, leidos, gente] = await Promise.all([
        auditoriasParaEquipos(),
        cuenta.equipos(config),
        cuenta.personas(config),
      ]);
      const llave = config && partes(config.licencia)[1];
      const descifrar = (cifrado: unknown) => descifrarNombre(llave, cifrado);
      return vistaEquipos(leidos, conocidas, gente, descifrar, seConocenTodas());
    },
    guardarEquipo: async pedido => guardarEquipo(await configNube(), pedido),
  };
}
