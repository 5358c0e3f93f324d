// Los equipos del despacho: gente que ve ciertas auditorías además de las suyas.
import { plural } from '../../../cimientos/nube/comun/palabras.ts';
import type { Lectura } from '../../../cimientos/nube/comun/registros.ts';
import { registros, textos } from '../../../cimientos/nucleo/comun/formas.ts';
import {
  type AuditoriaConocida,
  auditoriasQueVe,
  NO_SE_LEYERON,
  porNombre,
} from '../../encargados/comun/vista.ts';
import { nombreDelPapel, papelDe } from '../../gente/comun/papel.ts';

export interface Equipo {
  id: string;
  nombre: string;
  /** Los nombres de su gente y de sus auditorías. */
  personas: string[];
  auditorias: string[];
  /** Como los tiene la nube, con los que aquí ya nadie conoce. */
  ids: string[];
  empresas: string[];
  resumen: [personas: string, auditorias: string];
}

export interface OpcionDePersona {
  id: string;
  nombre: string;
  papel: string;
}

export interface VistaDeEquipos {
  equipos: Equipo[];
  /** Con qué se puede armar uno. */
  opciones: { personas: OpcionDePersona[]; auditorias: { huella: string; nombre: string }[] };
  nota: string | null;
}

/** Lo que la página manda para guardar uno. */
export interface EquipoPorGuardar {
  /** Falta si es nuevo. */
  id?: string;
  nombre: string;
  personas: string[];
  empresas: string[];
  /** Como estaba al empezar a cambiarlo. */
  habia?: { nombre: string; personas: string[]; empresas: string[] };
}

const SIN_GENTE =
  'Para armar un equipo, primero dale a alguien el papel de socio o de encargado en “Personas del despacho”: un auxiliar trabaja en su compu y no ve copias.';
const YA_NO_ESTA = 'Alguien que ya no está en el despacho';
const SIN_NOMBRE = 'Una auditoría que ya no lleva ninguna compu';
const SIN_LEERSE = 'Una auditoría que ahora no se pudo leer';

/** Por qué no se puede guardar así, o null. */
export function loQueLeFalta({ nombre, personas, empresas }: EquipoPorGuardar): string | null {
  if (nombre.length < 2) return 'Escribe el nombre del equipo.';
  if (personas.length === 0) return 'Elige a su gente.';
  return empresas.length === 0 ? 'Elige sus auditorías.' : null;
}

export function vistaEquipos(
  { datos, error }: Lectura,
  conocidas: readonly AuditoriaConocida[],
  gente: Lectura,
  descifrar: (cifrado: unknown) => string | null,
  seConocenTodas = true,
): VistaDeEquipos | { error: string } | null {
  // Sin saber quién es la gente, todos saldrían como si ya no estuvieran.
  const falla = error ?? (datos && gente.error);
  if (falla) return { error: falla };
  if (!datos) return null;
  const personas = registros(gente.datos?.personas)
    .filter(({ id, estado }) => id && estado !== 'sin_acceso')
    .map(({ id, nombre, rol, administra }) => ({
      id: String(id),
      nombre: String(nombre),
      rol: papelDe(rol),
      administra: administra === true,
    }));
  const auditorias = porNombre(auditoriasQueVe(conocidas)).map(({ huella, nombre }) => ({
    huella,
    nombre,
  }));
  const nombreDe = new Map([
    ...personas.map(({ id, nombre, rol, administra }): [string, string] => [
      id,
      rol || administra ? nombre : `${nombre}, que ya es auxiliar y no las ve`,
    ]),
    ...auditorias.map(({ huella, nombre }): [string, string] => [huella, nombre]),
  ]);
  const equipos = registros(datos.equipos).map(({ id, nombre, ...suyo }) => {
    const [ids, empresas] = [textos(suyo.personas), textos(suyo.empresas)];
    return {
      id: String(id),
      nombre: descifrar(nombre) ?? 'Un equipo',
      ids,
      empresas,
      personas: ids.map(una => nombreDe.get(una) ?? YA_NO_ESTA),
      auditorias: empresas.map(
        una => nombreDe.get(una) ?? (seConocenTodas ? SIN_NOMBRE : SIN_LEERSE),
      ),
      resumen: [
        plural(ids.length, 'persona', 'personas'),
        plural(empresas.length, 'auditoría', 'auditorías'),
      ] as [string, string],
    };
  });
  // El auxiliar que administra la cuenta también ve las de su equipo.
  const conPapel = personas.flatMap(({ id, nombre, rol, administra }) =>
    rol || administra ? { id, nombre, papel: nombreDelPapel(rol) } : [],
  );
  const sinLeerse = auditorias.length === 0 && !seConocenTodas;
  return {
    equipos,
    opciones: { personas: conPapel, auditorias },
    nota: conPapel.length === 0 ? SIN_GENTE : sinLeerse ? NO_SE_LEYERON : null,
  };
}
