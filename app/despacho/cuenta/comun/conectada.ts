// La cuenta de una compu conectada a su despacho, en palabras: quién es la persona y qué le toca.
import type {
  AccountAnswer,
  CompuQuitada,
  OtraCompu,
} from '../../../cimientos/nube/comun/registros.ts';
import { esAuxiliar, yoDe } from '../../../cimientos/nube/comun/yo.ts';
import { conMinuscula } from '../../../cimientos/texto/comun/fecha.ts';
import { nombreDelPapel, textoPapel } from '../../gente/comun/papel.ts';
import { esLugar, type Lugar } from '../../gente/comun/registros.ts';
import { type NocheDelDespacho, nocheDe } from './noche.ts';
import type { Relevo } from './relevos.ts';

export interface CuentaConectada {
  titular: boolean;
  /** Puede invitar personas. */
  invita: boolean;
  administra: boolean;
  /** Hace papeles: ve la copia de la auditoría en que le toca uno, y nada se decide con su cuenta. */
  auxiliar: boolean;
  /** Ve todas las auditorías del despacho, no sólo las suyas. */
  veTodas: boolean;
  miNombre: string | null;
  /** Cuál es de las personas del despacho. */
  personaId: string | null;
  /** Su lugar en el plan de equipo de Claude, si lo dijo o dijo que no lo sabe. */
  lugar: { lugar: Lugar | null; noSe: boolean; quien: string | null } | null;
  /** El titular todavía no escoge su papel. */
  faltaPapel: boolean;
  /** Una nube que no dice el papel deja sin él a la hoja. */
  papelCorto?: string;
  papel?: string;
  /** Cómo entró quien no es el titular. */
  quien?: string;
  copia: CopiaParaElSocio;
  /** Las que entraron con su nombre después que ésta. */
  otrasCompus: readonly OtraCompu[];
  compusQuitadas: readonly CompuQuitada[];
  relevos: readonly Relevo[];
  /** Falta con una nube que no la dice. */
  noche?: NocheDelDespacho;
}

/** Las copias para el socio: si las hay, y quién las prende. */
export interface CopiaParaElSocio {
  /** Esta nube sabe de ellas. */
  existe: boolean;
  prendida: boolean;
  administra: boolean;
  /** Las prende para todo el despacho. */
  puede: boolean;
  /** Las prende en cada auditoría de esta compu. */
  auditorias: boolean;
  algunaVez: boolean;
}

const LO_QUE_AUTORIZA =
  ' Lo que una persona insiste sin fundamento contra un aviso del asistente lo autorizas tú, desde esta cuenta, en las auditorías que firmas.';

function comoEntro(nombre: string, administra: boolean): string {
  const entro = `Entraste como ${nombre || 'una persona invitada'}.`;
  return administra
    ? `${entro} Administras la cuenta del despacho con su titular: invitas, quitas personas, das papeles y quitas compus. Lo haces con tu propio acceso, nunca con la credencial completa del despacho.`
    : `${entro} La cuenta es del despacho y la administra su titular, que puede quitarte el acceso. Tú nunca la tienes.`;
}

function lugarDe({ lugar: dicho }: AccountAnswer): CuentaConectada['lugar'] {
  const lugar = esLugar(dicho?.lugar) ? dicho.lugar : null;
  const noSe = dicho?.no_se === true;
  return lugar || noSe ? { lugar, noSe, quien: dicho?.quien ?? null } : null;
}

/** `papelElegido`: el titular ya lo dijo en esta compu. «Auxiliar» se guarda igual que no haberlo dicho. */
function papelDe(datos: AccountAnswer, papelElegido: boolean) {
  const yo = 'rol' in datos ? yoDe({ datos }) : null;
  if (!yo) return { faltaPapel: false };
  const { rol, porOmision, titular, asignado } = yo;
  if (titular && asignado === null && !papelElegido) {
    const mientras = porOmision
      ? ' Mientras no lo digas y nadie más sea socio, cuentas como socio.'
      : '';
    const papel = `Tu papel en el despacho: falta que lo elijas.${mientras}`;
    return { faltaPapel: true, papelCorto: 'Falta tu papel', papel };
  }
  const texto = textoPapel(rol, {
    porOmision,
    esTitular: titular,
    ...(asignado !== undefined && { asignado }),
  });
  const papelCorto = nombreDelPapel(rol);
  const papel = `Tu papel en el despacho: ${conMinuscula(texto)}.${rol === 'socio' ? LO_QUE_AUTORIZA : ''}`;
  return { faltaPapel: false, papelCorto, papel };
}

const tituloDe = (nombre: string | null, ejercicio: string | null) =>
  [nombre ?? 'Una auditoría', ejercicio].filter(Boolean).join(', ');

export function vistaConectada(
  datos: AccountAnswer,
  papelElegido: boolean,
  descifrar: (cifrado: string | null) => string | null = () => null,
): CuentaConectada {
  const titular = datos.titular !== false;
  const administra = datos.administra ?? titular;
  const prendida = datos.copia_socio === true;
  const deQuienLleva = datos.rol === 'socio' || datos.rol === 'encargado';
  const persona = datos.persona ?? '';
  const noche = nocheDe(datos.noche_actualizar, datos.noche_puede === true);
  return {
    titular,
    administra,
    auxiliar: esAuxiliar({ datos }),
    invita: datos.invita !== false,
    veTodas: datos.ve_todas ?? titular,
    miNombre: (titular ? 'rol' in datos && datos.nombre_titular : persona) || null,
    personaId: yoDe({ datos })?.personaId ?? null,
    lugar: lugarDe(datos),
    ...papelDe(datos, papelElegido),
    ...(noche && { noche }),
    ...(!titular && { quien: comoEntro(persona, administra) }),
    otrasCompus: datos.otras_compus ?? [],
    compusQuitadas: datos.compus_quitadas ?? [],
    relevos: (datos.relevos ?? []).map(({ auditoria, razon, ...uno }) => ({
      ...uno,
      titulo: tituloDe(descifrar(auditoria), uno.ejercicio),
      razon: descifrar(razon),
    })),
    copia: {
      existe: 'copia_socio' in datos,
      prendida,
      administra,
      puede: datos.copia_cambia ?? administra,
      auditorias: datos.copia_auditorias ?? (administra || deQuienLleva),
      algunaVez: datos.copia_alguna_vez ?? prendida,
    },
  };
}
