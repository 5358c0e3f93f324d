// Las copias de las carpetas ajenas de cada auditoría: la primera, la de fondo, la de cada día y la que
// espera permiso de la Mac.

import type { DatosDelAlta, Rol } from '../../../cimientos/nucleo/comun/alta.ts';
import { enElAno, enSuAno } from '../../../cimientos/nucleo/principal/ano.ts';
import type { Base } from '../../../cimientos/nucleo/principal/base.ts';
import type { SigueAuditorias } from '../../../cimientos/nucleo/principal/tema.ts';
import { deMemoria } from '../../../cimientos/panel/principal/fuentes.ts';
import type { Respuestas } from '../../../cimientos/puente/comun/tabla.ts';
import type { copias } from '../comun/puente.ts';
import type { ComoAcabo } from '../comun/registros.ts';
import { crearCopiar } from './copiar.ts';
import { crearDelLegajo } from './del_legajo.ts';
import { crearFondo } from './fondo.ts';
import { crearPermisos } from './permisos.ts';
import { crearPesar } from './pesar.ts';
import { crearPreparacion } from './preparacion.ts';
import { crearReelegir } from './reelegir.ts';
import { crearSolas, type PiezasDeSolas } from './solas.ts';

const AJUSTES = 'x-apple.systempreferences:com.apple.preference.security?Privacy_FilesAndFolders';
const NO_ABRE = 'No se pudo abrir Configuración del Sistema: ábrela desde el menú Apple.';

type Piezas = Base &
  Pick<PiezasDeSolas, 'rutina' | 'porOtra'> & {
    abrirAuditoria: (trabajo: string, ejercicio: string | null) => void;
    /** El asistente de esa auditoría, o su revisión del día, está trabajando. */
    trabaja: (trabajo: string) => boolean;
    /** Ningún asistente entra a una carpeta recién escogida. */
    ponerAlDia: () => Promise<void>;
    /** El panel da otra vuelta pronto. */
    otraVuelta: () => void;
    hayNube: () => Promise<boolean>;
  };

export type Copias = ReturnType<typeof crearCopias>;

export function crearCopias(piezas: Piezas) {
  const { escritorio } = piezas;
  const { copiarCarpeta: copiar, comoAcabo, contando, trabajo: enCurso } = crearCopiar(piezas);
  const pesar = crearPesar({ ...piezas, contando });
  const alFaltarPermiso = () => void permisos.verPermisos().catch(() => {});
  const preparacion = crearPreparacion(piezas);
  const { enPreparacion } = preparacion;
  const fondo = crearFondo({ ...piezas, copiarCarpeta: copiar, alFaltarPermiso, enPreparacion });
  const copiandose = new Map<string, Promise<ComoAcabo>>();
  async function copiarUna(rol: Rol, trabajo: string): Promise<ComoAcabo> {
    const acabo = await copiar(rol, trabajo);
    fondo.acabo(trabajo, rol, acabo);
    return acabo;
  }
  /** Si la ventana se cerró y se volvió a abrir, la que se está copiando no se pide otra vez: se espera a la misma. */
  function copiarCarpeta(rol: Rol, trabajo: string): Promise<ComoAcabo> {
    const cual = `${rol} ${enSuAno(trabajo)}`;
    const suya =
      copiandose.get(cual) ?? copiarUna(rol, trabajo).finally(() => copiandose.delete(cual));
    copiandose.set(cual, suya);
    return suya;
  }
  const permisos = crearPermisos({ ...piezas, copiarDeFondo: fondo.copiarDeFondo });
  const reelegir = crearReelegir({ ...piezas, permisos, fondo, alCambiar: piezas.ponerAlDia });
  const solas = crearSolas({ ...piezas, comoAcabo, contando, fondo, alFaltarPermiso });

  const respuestas: Respuestas<typeof copias> = {
    copiar: copiarCarpeta,
    pesarCarpetas: pesar,
    copiarDeFondo: (rol, trabajo) => fondo.copiarDeFondo(trabajo, rol),
    copiaDeFondo: (rol, trabajo) => fondo.comoVa(trabajo, rol),
    ...preparacion.respuestas,
    abrirAjustesPermiso: async () =>
      (await escritorio.abrirConSuPrograma(AJUSTES).catch(() => false))
        ? { ok: true }
        : { error: NO_ABRE },
    reelegirCarpeta: reelegir,
  };

  const sigue: SigueAuditorias = {
    enVista: () => fondo.retomar(true),
    abierta: () => void permisos.revisarPermisos().catch(() => {}),
  };

  return {
    respuestas,
    sigue,
    /** Lo que el panel enseña de ellas. */
    claves: {
      copiaInicial: deMemoria(fondo.copiaInicialCorta),
      permisos: deMemoria(permisos.sinPermisoDe),
    },
    trabajo: enCurso,
    /** Mientras conteste algo, nadie más lee ni copia la carpeta del cliente de esa auditoría. */
    copiaInicialDe: fondo.copiaInicialDe,
    /** También la que ya acabó. */
    comoVa: fondo.comoVa,
    retomar: () => fondo.retomar(),
    traerDelLegajo: crearDelLegajo({ ...piezas, contando }),
    vigilarCopiasSolas: solas.vigilarCopiasSolas,
    traerLoNuevo: solas.traerLoNuevo,
    traerDelEquipo: solas.traerDelEquipo,
    /** Desde que está guardada, sus carpetas están por copiarse: si todo se cierra, al abrir sigue. */
    async alGuardarAlta(trabajo: string, datos: DatosDelAlta): Promise<void> {
      const { cliente, equipo, legajo, ejercicio } = datos;
      await enElAno(trabajo, ejercicio, async () => {
        await preparacion.respuestas.empiezaPreparacion({ trabajo, cliente, equipo, legajo });
        await solas.anotarAlta(trabajo);
      });
    },
    revisarPermisos: permisos.revisarPermisos,
  };
}
