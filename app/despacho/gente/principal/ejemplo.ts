// La gente inventada que se ve mientras la aplicación se fotografía: nada le llega a la nube.
import { nombreLimpio } from '../../../cimientos/nube/comun/palabras.ts';
import type { Respuestas } from '../../../cimientos/puente/comun/tabla.ts';
import { hoyIso } from '../../../cimientos/texto/comun/fecha.ts';
import { AUDITORIAS, foto as deLosEncargados } from '../../encargados/principal/ejemplo.ts';
import { vistaCompus } from '../comun/compus.ts';
import { papelDe } from '../comun/papel.ts';
import { vistaPersonas } from '../comun/personas.ts';
import type { gente as tabla } from '../comun/puente.ts';
import {
  type CompuDeLaNube,
  esLugar,
  type Lugar,
  type PersonaDeLaNube,
  papelSinCambiar,
  type TitularDeLaNube,
} from '../comun/registros.ts';
import { SIN_LUGAR, SIN_NOMBRE } from './mio.ts';

type Caso = 'normal' | 'sin-socio' | 'gente';

/** Lo que una escena de fotos puede cambiar. */
export const foto = {
  caso: 'normal' as Caso,
  /** El titular todavía no dice su papel. */
  papelSinElegir: false,
  miNombre: 'Laura Medina',
  /** La nube no recibe el cambio de papel. */
  papelFalla: false,
  invitadas: [] as PersonaDeLaNube[],
  /** El que dijo la persona de esta compu. */
  lugar: null as { lugar: Lugar | null; noSe: boolean } | null,
};

const dia = (cuantos: number) => hoyIso(new Date(Date.now() + cuantos * 86_400_000));

export function ejemploPersonas(caso: Caso): {
  titular: TitularDeLaNube;
  personas: PersonaDeLaNube[];
} {
  const activa = { estado: 'activa', ultimo: dia(0), compus: 1, administra: false };
  if (caso === 'sin-socio')
    return {
      titular: { rol: 'socio', por_omision: true, asignado: 'encargado', otra_compu: true },
      personas: [{ ...activa, id: 'p1', nombre: 'Luis Mora', rol: null, ve: { lleva: 1 } }],
    };
  const conGente = caso === 'gente';
  const desde = new Date();
  desde.setHours(12, 20, 0, 0);
  const { encargados } = deLosEncargados;
  const lleva = Object.keys(encargados).filter(huella => encargados[huella] === 'p1');
  return {
    titular: { rol: null, por_omision: false, asignado: null, otra_compu: true },
    personas: [
      {
        ...activa,
        id: 'p1',
        nombre: 'Ana Solís',
        rol: 'encargado',
        ve: { encargado: lleva.length, equipo: AUDITORIAS.length - lleva.length },
        a_su_cargo: { encargado: lleva, calidad: ['operativo'] },
        ...(conGente && { lugar: { lugar: null, no_se: true, quien: 'p1' } }),
      },
      {
        ...activa,
        id: 'p2',
        nombre: 'Julián Ortega',
        rol: 'socio',
        administra: true,
        ve: { firma: 3 },
        a_su_cargo: { firma: AUDITORIAS.map(({ huella }) => huella) },
        ...(conGente && {
          problema: { problema: 'sin_python', desde: desde.toISOString() },
          lugar: { lugar: 'premium', quien: 'titular' },
        }),
      },
      {
        id: 'p3',
        nombre: 'Paola Téllez',
        estado: 'invitada',
        rol: null,
        ve: {},
        invitacion_vence: dia(conGente ? 1 : 6),
      },
      { id: 'p4', nombre: 'Ramón Quiroga', estado: 'sin_acceso', rol: null, baja: dia(-12) },
    ],
  };
}

export const ejemploCompus = (): CompuDeLaNube[] => {
  const [una, otra] = [
    { de: 'p1', nombre: 'Ana Solís' },
    { de: 'p2', nombre: 'Julián Ortega' },
  ];
  return [
    { compu: '1'.repeat(32), de: 'titular', primera: dia(-60), ultima: dia(0), esta: true },
    { compu: '2'.repeat(32), ...una, primera: dia(-40), ultima: dia(-1) },
    { compu: '3'.repeat(32), ...otra, primera: dia(-30), ultima: dia(0) },
    { compu: '4'.repeat(32), ...otra, primera: dia(-50), ultima: dia(-9), quitada: dia(-8) },
  ];
};

const laInvitada = (id: string) => foto.invitadas.find(una => una.id === id);

export const ejemplo: Respuestas<typeof tabla> = {
  personas() {
    const { titular, personas } = ejemploPersonas(foto.caso);
    const datos = { titular, personas: [...personas, ...foto.invitadas] };
    const papelElegido = !foto.papelSinElegir;
    const vista = vistaPersonas(
      { datos },
      { papelElegido, copiaApagada: false, conocidas: AUDITORIAS },
    )!;
    return 'error' in vista ? vista : { ...vista, miNombre: foto.miNombre };
  },
  invitarPersona(quien) {
    const vence = dia(7);
    const id = 'id' in quien ? quien.id : `p${90 + foto.invitadas.length}`;
    if ('nombre' in quien)
      foto.invitadas.push({
        id,
        nombre: nombreLimpio(quien.nombre),
        estado: 'invitada',
        rol: null,
        ve: {},
        invitacion_vence: vence,
      });
    return { id, vence, invitacion: `inv_${'Ejemplo0'.repeat(3)}.llave-de-ejemplo` };
  },
  bajaPersona: () => ({ ok: true }),
  papelPersona({ id, rol }) {
    if (foto.papelFalla)
      return {
        error: `${papelSinCambiar(id)}: no hay conexión con la nube del despacho.`,
      };
    if (id === 'titular') foto.papelSinElegir = false;
    const suya = laInvitada(id);
    if (suya) suya.rol = rol;
    return { ok: true, rol: papelDe(rol) };
  },
  administraPersona: ({ administra }) => ({ ok: true, administra }),
  nombrePersona({ id, nombre: escrito }) {
    const nombre = nombreLimpio(escrito);
    if (nombre.length < 2) return { error: 'Escribe el nombre de la persona.' };
    const suya = laInvitada(id);
    if (suya) suya.nombre = nombre;
    return { ok: true, nombre };
  },
  lugarPersona: ({ lugar, noSe = false }) => ({ ok: true, lugar, noSe }),
  miNombre(escrito) {
    const nombre = nombreLimpio(escrito);
    if (!nombre) return { error: SIN_NOMBRE };
    foto.miNombre = nombre;
    return { ok: true, nombre };
  },
  miLugar({ lugar, noSe }) {
    if (!esLugar(lugar) && !noSe) return { error: SIN_LUGAR };
    foto.lugar = { lugar, noSe: !lugar };
    return { ok: true, ...foto.lugar };
  },
  compus: () => vistaCompus({ datos: { compus: ejemploCompus() } }),
  quitarCompu: () => ({ ok: true }),
};
