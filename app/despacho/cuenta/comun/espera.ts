// Lo que la cuenta del despacho espera de la persona, para «Lo que espera de ti».

import { DEJAR, type Espera } from '../../../agenda/teespera/comun/teespera.ts';
import { cuandoEntro, laFirmaba, NOMBRE_TITULAR } from '../../../cimientos/nube/comun/palabras.ts';
import type { CompuQuitada, OtraCompu } from '../../../cimientos/nube/comun/registros.ts';
import type { SinSocio } from '../../../cimientos/nucleo/comun/alta.ts';
import type { ActionQuestion } from '../../../cimientos/preguntas/comun/registros.ts';
import { enumerar } from '../../../cimientos/texto/comun/enumerar.ts';
import { deIso, diasEntre, fechaCorta } from '../../../cimientos/texto/comun/fecha.ts';
import type { PlanView } from '../../../fila/turnos/comun/plan/vista.ts';
import { lasNombra } from '../../gente/comun/a_su_cargo.ts';
import type { PersonRow, Socio } from '../../gente/comun/registros.ts';
import { esperaDeRelevos, type Relevo } from './relevos.ts';

/** Los valores de los botones que no son ni una persona ni un lugar. */
export const NO_SE = 'no_se';
export const QUITAR = 'quitar';
const INVITAR = 'invitar';
const VER = 'ver';

/** Con esto o menos para vencer, todavía alcanza a entrar quien la perdió. */
const POR_VENCER = 2;

type Invitada = Pick<PersonRow, 'id' | 'nombre' | 'estado' | 'vence' | 'lugar' | 'yo'>;
type SinFirma = Pick<SinSocio['locales'][number], 'trabajo' | 'titulo' | 'firmaba'>;
type EnOtraCompu = SinSocio['otras'][number];
/** Como lo lee la persona, y como queda en el alta de otra compu. */
export type SocioQueFirma = Socio & { real: string };

export interface LoQueHay {
  /** Las que entraron con el nombre de la persona. */
  otrasCompus?: readonly OtraCompu[];
  /** Las suyas a las que alguien más les quitó el acceso. */
  compusQuitadas?: readonly CompuQuitada[];
  /** Lo que firmaba, revisaba o llevaba y ya no, y lo que tomó. */
  relevos?: readonly Relevo[];
  /** Sólo para quien administra la cuenta. */
  personas?: readonly Invitada[];
  /** Las de esta compu que no dicen qué socio las firma. */
  sinFirma?: readonly SinFirma[];
  /** De alguna de esta compu todavía no se sabe. */
  porLeer?: boolean;
  /** Las que lleva otra compu, si le tocan a quien decide en ellas. */
  sinFirmaAlla?: readonly EnOtraCompu[];
  socios?: readonly SocioQueFirma[];
  /** También lo pone en las que lleva otra compu. */
  decideAlla?: boolean;
  /** Los papeles de la calidad del despacho que le asignaron y no ha aceptado. */
  papeles?: readonly string[];
  /** Quién se los asignó, si no fue el titular. */
  losDio?: string | null;
  /** Los que alguien llevaba y se quedaron sin nadie, para quien los asigna. */
  sinResponsable?: readonly SinResponsable[];
  /** Los asigna porque el titular ya no tiene acceso. */
  porElTitular?: boolean;
  /** Sólo para el titular: quién responde por la calidad, si alguien más lo asignó mientras él no tenía acceso. */
  asignadosSinTi?: readonly { fecha: string; texto: string }[];
  esTitular?: boolean;
  /** El año de la independencia que le falta confirmar. */
  independencia?: string | null;
  /** Cuántas auditorías terminadas le tocó inspeccionar. */
  inspecciones?: number;
  /** Las amenazas y los incumplimientos que le toca decidir. */
  amenazas?: number;
  /** La del año, si no salió limpia. */
  evaluacion?: EvaluacionDelAnio | null;
  /** El plan de Claude de esta compu. */
  plan?: Pick<PlanView, 'opciones'> | null;
  /** Dijo que no sabe qué lugar tiene en él. */
  noSabe?: boolean;
  /** Lo que la persona dejó ir y no regresa. */
  dejadas?: readonly string[];
  hoy?: Date;
}

/** Un papel de la calidad del despacho que alguien llevaba y ya no lleva nadie. */
export interface SinResponsable {
  clave: string;
  titulo: string;
  llevaba: string;
  /** Quién se lo quitó, o le quitó el acceso; vacío si fue quien lo lee. */
  quito: string;
  fecha: string;
}

export interface EvaluacionDelAnio {
  anio: string;
  fecha: string;
  conclusion: string;
  acciones?: string | null;
}

/** Una invitación nueva vence otro día, y vuelve a salir. */
const llaveDe = ({ id, estado, vence }: Invitada) =>
  `${estado === 'invitada' ? 'vence' : 'vencida'}:${id}:${vence ?? ''}`;

const faltan = ({ vence }: Invitada, hoy: Date): number | null => {
  const dia = deIso(vence ?? '');
  return dia && diasEntre(hoy, dia);
};

function cuandoVence(una: Invitada, hoy: Date): string {
  const dias = faltan(una, hoy) ?? 0;
  if (dias > 1) return `el ${fechaCorta(una.vence, hoy)}`;
  return dias === 1 ? 'mañana' : 'hoy';
}

const deInvitaciones = (
  quienes: readonly Invitada[],
  fila: Pick<Espera, 'tono' | 'titulo' | 'detalle'>,
): Espera => ({
  clave: 'invitacion',
  ...fila,
  n: quienes.length,
  boton: '',
  opciones: [
    [DEJAR, 'Ya no hace falta'],
    [INVITAR, quienes.length === 1 ? 'Invitar otra vez' : 'Verlas'],
  ],
  hecha: quienes.map(llaveDe),
  persona: quienes[0]!.id,
});

function porVencer(quienes: readonly Invitada[], hoy: Date): Espera {
  const [una] = quienes;
  if (quienes.length === 1)
    return deInvitaciones(quienes, {
      tono: 'warn',
      titulo: 'Invitación por vencer',
      detalle: `La de ${una!.nombre} vence ${cuandoVence(una!, hoy)} y todavía no entra. Si se le perdió, mándale otra.`,
    });
  const cuales = quienes.map(otra => `${otra.nombre} (${cuandoVence(otra, hoy)})`);
  return deInvitaciones(quienes, {
    tono: 'warn',
    titulo: 'Invitaciones por vencer',
    detalle: `${enumerar(cuales)} todavía no entran.`,
  });
}

function vencidas(quienes: readonly Invitada[]): Espera {
  const nombres = enumerar(quienes.map(({ nombre }) => nombre));
  const una = quienes.length === 1;
  return deInvitaciones(quienes, {
    tono: 'rojo',
    titulo: una ? 'Invitación vencida' : 'Invitaciones vencidas',
    detalle: una
      ? `${nombres} no entró a tiempo: su invitación ya no sirve. Mándale otra.`
      : `${nombres} no entraron a tiempo: sus invitaciones ya no sirven.`,
  });
}

function sinLugar(quienes: readonly Invitada[], esTitular: boolean): Espera {
  const nombres = enumerar(quienes.map(({ nombre }) => nombre));
  const una = quienes.length === 1;
  const noSabe = una ? 'no sabe qué lugar tiene' : 'no saben qué lugar tienen';
  const compro = esTitular ? 'tú compraste' : 'el titular compró';
  return {
    clave: 'lugarDe',
    tono: 'warn',
    titulo: 'Su lugar en el plan, por poner',
    n: quienes.length,
    detalle: `${nombres} ${noSabe} en el plan de equipo de Claude: ${compro} los lugares.`,
    boton: una ? 'Ponerlo' : 'Ponerlos',
    persona: quienes[0]!.id,
  };
}

const llaveDeCompu = ({ compu, entro }: OtraCompu) => `compu:${compu}:${entro}`;

/** Con esa compu se decide a nombre de la persona: si no fue ella quien entró, la saca ahí mismo. */
function entroOtra(una: OtraCompu, hoy: Date): Espera {
  return {
    clave: 'otraCompu',
    tono: 'rojo',
    titulo: 'Entró otra compu con tu nombre',
    n: 1,
    detalle: `${cuandoEntro(una, hoy)} Desde ella se aprueba y se firma como si fueras tú. Si no es tuya, quítale el acceso.`,
    boton: '',
    opciones: [
      [DEJAR, 'Es mía'],
      [QUITAR, 'Quitarle el acceso'],
    ],
    hecha: [llaveDeCompu(una)],
    compu: una.compu,
  };
}

const llaveDeQuitada = ({ compu, cuando }: CompuQuitada) => `quitada:${compu}:${cuando}`;

/** Si no se perdió, se nota aquí. */
const leQuitaron = (una: CompuQuitada, hoy: Date): Espera => ({
  clave: 'otraCompu',
  tono: 'warn',
  titulo: 'Una compu tuya ya no tiene acceso',
  n: 1,
  detalle: `Se lo quitó ${una.quien ?? 'alguien del despacho'} el ${fechaCorta(una.cuando, hoy)}. Si no se perdió ni te la robaron, vuelve a entrar en ella con otra invitación.`,
  boton: '',
  opciones: [[DEJAR, 'Entendido']],
  hecha: [llaveDeQuitada(una)],
});

const FIRMA = { clave: 'socioFirma', tono: 'warn', boton: '' } as const;
const porPoner = (n: number) => `Quién ${n > 1 ? 'las' : 'la'} firma, por poner`;
const cuales = (unas: readonly { titulo: string }[]) => lasNombra(unas.map(una => una.titulo));
/** Quien la firmaba se fue o cambió de papel, o nadie lo ha dicho. */
const porQueFalta = ({ firmaba }: { firmaba?: string | undefined }) =>
  firmaba ? laFirmaba(firmaba) : 'no dice qué socio la firma';
/** Si alguien la firmó y se fue, vuelve a salir. */
const llaveDeFirma = ({ clave, firmaba }: EnOtraCompu) =>
  `firma:${clave}${firmaba ? `:${firmaba}` : ''}`;

const lasDemas = (otras: readonly { titulo: string }[]): string => {
  if (otras.length === 0) return '';
  const cuantas =
    otras.length === 1 ? 'Falta también otra' : `Faltan también otras ${otras.length}`;
  return ` ${cuantas}: ${cuales(otras)}.`;
};

/** La pone desde aquí quien decide en ella, y le llega a la compu que la lleva. */
function sinFirmanteQueSeManda(
  [una, ...demas]: readonly EnOtraCompu[],
  socios: readonly SocioQueFirma[],
): Espera {
  const { titulo, lleva, enLinea, copia: en } = una!;
  const apagada = enLinea === false ? ': está apagada, así que le llega cuando se prenda' : '';
  return {
    ...FIRMA,
    n: demas.length + 1,
    titulo: porPoner(demas.length + 1),
    detalle: `“${titulo}” la lleva ${lleva} y ${porQueFalta(una!)}: mientras, espera lo que sólo autoriza quien la firma. ¿Quién la firma? Se lo mandas a esa compu, que lo pone en su alta${apagada}.${lasDemas(demas)}`,
    opciones: socios.map(({ id, nombre }) => [id, nombre] as const),
    copia: { titulo, en, reales: Object.fromEntries(socios.map(uno => [uno.id, uno.real])) },
  };
}

/** Todas las lleva otra compu, y ahí se pone: aquí sólo se dice. */
function sinFirmanteAlla(auditorias: readonly EnOtraCompu[]): Espera {
  const [una] = auditorias;
  const sola = auditorias.length === 1;
  const faltan = sola
    ? `“${una!.titulo}” la lleva ${una!.lleva} y ${porQueFalta(una!)}: mientras, espera lo que sólo autoriza quien la firma`
    : `A ${cuales(auditorias)} les falta el socio que las firma: mientras, espera lo que sólo autoriza quien las firma`;
  return {
    ...FIRMA,
    n: auditorias.length,
    titulo: porPoner(auditorias.length),
    detalle: `${faltan}. Lo pone quien la lleva, en su compu: a esa persona le sale lo mismo aquí.`,
    opciones: [[DEJAR, 'Ya no hace falta']],
    hecha: auditorias.map(llaveDeFirma),
  };
}

function sinFirmante(
  [auditoria, ...demas]: readonly SinFirma[],
  alla: readonly EnOtraCompu[],
  socios: readonly Socio[],
): Espera {
  const otras = [...demas, ...alla];
  const pregunta =
    socios.length > 0
      ? '¿Quién la firma?'
      : 'Sin la nube no se sabe quiénes son socios: vuelve a intentarlo con internet.';
  return {
    ...FIRMA,
    n: otras.length + 1,
    titulo: porPoner(otras.length + 1),
    detalle: `“${auditoria!.titulo}” ${porQueFalta(auditoria!)}: mientras, espera lo que sólo autoriza quien la firma. ${pregunta}${lasDemas(otras)}`,
    opciones: socios.map(({ id, nombre }) => [id, nombre] as const),
    auditoria: auditoria!,
  };
}

function porAceptar(papeles: readonly string[], titular: boolean, losDio: string | null): Espera {
  const cuales = enumerar(papeles.map(uno => uno.toLowerCase()));
  const uno = papeles.length === 1;
  return {
    clave: 'responsable',
    tono: 'warn',
    n: papeles.length,
    boton: 'Verlo',
    titular,
    titulo: `${uno ? 'Tu papel' : 'Tus papeles'} en la calidad, por aceptar`,
    detalle: `${losDio ?? 'El titular'} te asignó ser ${cuales} del sistema de calidad del despacho. Acéptalo desde tu cuenta, para que conste que sabes que lo llevas.`,
  };
}

const llaveDePapel = ({ titulo, fecha }: SinResponsable) => `calidad:${titulo}:${fecha}`;

const RESPONDES_TU = 'Mientras no se lo asignes a alguien más, respondes tú.';
const NADIE_RESPONDE =
  'El titular ya no tiene acceso: mientras no se lo asignes a alguien, no responde nadie.';

/** Quien lo llevaba se fue, o se lo quitaron: quien lo asigna pudo no enterarse. */
function sinResponsable(papeles: readonly SinResponsable[], porElTitular: boolean): Espera {
  const cuales = (suyos: readonly SinResponsable[]) =>
    enumerar(suyos.map(({ titulo }) => titulo.toLowerCase()));
  const quienes = [...new Set(papeles.map(uno => uno.llevaba))].map(quien => {
    const suyos = papeles.filter(uno => uno.llevaba === quien);
    const { quito } = suyos[0]!;
    const cambio = quito ? `lo cambió ${quito}` : 'lo cambiaste tú';
    return `${quien} ya no es ${cuales(suyos)} del sistema de calidad: ${cambio}.`;
  });
  return {
    clave: 'sinResponsable',
    tono: 'warn',
    n: papeles.length,
    boton: '',
    opciones: [
      [DEJAR, porElTitular ? 'Ahora no' : 'Respondo yo'],
      [VER, papeles.length === 1 ? 'Asignarlo' : 'Asignarlos'],
    ],
    hecha: papeles.map(llaveDePapel),
    papel: papeles[0]!.clave,
    titulo: 'Quién responde por la calidad, por asignar',
    detalle: `${quienes.join(' ')} ${porElTitular ? NADIE_RESPONDE : RESPONDES_TU}`,
  };
}

const llaveDeAsignado = ({ fecha, texto }: { fecha: string; texto: string }) =>
  `calidad:${fecha}:${texto}`;

const asignaronSinTi = (unos: readonly { fecha: string; texto: string }[]): Espera => ({
  clave: 'sinResponsable',
  tono: 'warn',
  n: unos.length,
  boton: '',
  opciones: [
    [DEJAR, 'Entendido'],
    [VER, 'Verlo'],
  ],
  hecha: unos.map(llaveDeAsignado),
  papel: 'final',
  titulo: 'Quién responde por la calidad cambió sin ti',
  detalle: `Mientras no tenías acceso: ${unos.map(({ fecha, texto }) => `el ${fecha}, ${texto}`).join(' ')} Lo puedes cambiar.`,
});

const misInspecciones = (n: number): Espera => ({
  clave: 'inspeccion',
  tono: 'warn',
  n,
  boton: n === 1 ? 'Verla' : 'Verlas',
  bloque: 'inspecciones',
  titulo: n === 1 ? 'Inspección por hacer' : 'Inspecciones por hacer',
  detalle:
    n === 1
      ? 'Te tocó inspeccionar una auditoría terminada del despacho: revisa su legajo con la lista y escribe lo que encontraste.'
      : `Te tocó inspeccionar ${n} auditorías terminadas del despacho: revisa sus legajos con la lista y escribe lo que encontraste.`,
});

const amenazasPorDecidir = (n: number): Espera => ({
  clave: 'amenaza',
  tono: 'warn',
  n,
  boton: n === 1 ? 'Verla' : 'Verlas',
  bloque: 'amenazas',
  titulo: n === 1 ? 'Amenaza por decidir' : 'Amenazas por decidir',
  detalle: 'A la independencia o la ética. Si es con una auditoría, su informe no se fecha antes.',
});

const llaveDeEvaluacion = ({ fecha }: EvaluacionDelAnio) => `evaluacion:${fecha}`;

function laEvaluacion(suya: EvaluacionDelAnio): Espera {
  const { anio, conclusion, acciones } = suya;
  const grave = conclusion === 'c';
  const como = grave ? 'concluyó que no da seguridad razonable' : 'salió con salvedades';
  return {
    clave: 'evaluacionCalidad',
    tono: grave ? 'rojo' : 'warn',
    n: 1,
    boton: '',
    opciones: [
      [DEJAR, 'Entendido'],
      [VER, 'Verla'],
    ],
    bloque: 'evaluacion',
    hecha: [llaveDeEvaluacion(suya)],
    titulo: 'La evaluación de la calidad',
    detalle: `La evaluación del sistema de calidad de ${anio} ${como}. Lo que se hace: ${acciones || 'lo dice en “La calidad del despacho”'}`,
  };
}

const miIndependencia = (anio: string): Espera => ({
  clave: 'independencia',
  tono: 'warn',
  n: 1,
  boton: 'Confirmarla',
  bloque: 'independencia',
  titulo: `Tu independencia de ${anio}, por confirmar`,
  detalle:
    'Cada año, cada persona del despacho confirma por escrito que cumple con la independencia. Es desde tu cuenta, en “La calidad del despacho”.',
});

/** Con un plan de equipo, Claude Code no dice qué lugar tiene esta persona. */
function miLugar({ opciones }: Pick<PlanView, 'opciones'>): Espera | null {
  const deEquipo = opciones.length > 0 && opciones.every(({ id }) => id.startsWith('team_'));
  if (!deEquipo || opciones.some(({ elegido }) => elegido)) return null;
  return {
    clave: 'lugar',
    tono: 'azul',
    titulo: 'Tu lugar en el plan de Claude',
    n: 1,
    boton: '',
    detalle:
      'Conectaste una cuenta del plan de equipo de Claude: ¿qué lugar tienes? Así Varemo reparte bien los papeles. Mientras, cuenta como estándar.',
    opciones: [
      ['estandar', 'Estándar'],
      ['premium', 'Premium'],
      [NO_SE, 'No sé'],
    ],
  };
}

export function deLaCuenta({
  otrasCompus = [],
  compusQuitadas = [],
  relevos = [],
  personas = [],
  sinFirma = [],
  sinFirmaAlla = [],
  socios = [],
  decideAlla = false,
  papeles = [],
  sinResponsable: quedaron = [],
  losDio = null,
  porElTitular = false,
  asignadosSinTi = [],
  esTitular = false,
  independencia = null,
  inspecciones = 0,
  amenazas = 0,
  evaluacion = null,
  plan = null,
  noSabe = false,
  dejadas = [],
  hoy = new Date(),
}: LoQueHay): Espera[] {
  const enEstado = (estado: string) =>
    personas.filter(una => una.estado === estado && !dejadas.includes(llaveDe(una)));
  const pronto = enEstado('invitada').filter(una => (faltan(una, hoy) ?? Infinity) <= POR_VENCER);
  const tarde = enEstado('invitacion_vencida');
  const alla = sinFirmaAlla.filter(una => !dejadas.includes(llaveDeFirma(una)));
  // El suyo ya dijo que no lo sabe: se lo pone el titular.
  const sinSaber = personas.filter(({ lugar, yo }) => !yo && lugar?.noSe && !lugar.lugar);
  const seManda = decideAlla && socios.length > 0 && alla[0]?.entiende;
  const laDeOtraCompu = () =>
    seManda ? sinFirmanteQueSeManda(alla, socios) : sinFirmanteAlla(alla);
  const sinNadie = quedaron.filter(uno => !dejadas.includes(llaveDePapel(uno)));
  const sinTi = asignadosSinTi.filter(uno => !dejadas.includes(llaveDeAsignado(uno)));
  const entro = otrasCompus.find(una => !dejadas.includes(llaveDeCompu(una)));
  const quitada = compusQuitadas.find(una => !dejadas.includes(llaveDeQuitada(una)));
  const filas = [
    entro && entroOtra(entro, hoy),
    quitada && leQuitaron(quitada, hoy),
    pronto.length > 0 && porVencer(pronto, hoy),
    tarde.length > 0 && vencidas(tarde),
    sinSaber.length > 0 && sinLugar(sinSaber, esTitular),
    sinFirma.length > 0 && sinFirmante(sinFirma, alla, socios),
    sinFirma.length === 0 && alla.length > 0 && laDeOtraCompu(),
    ...esperaDeRelevos(relevos, dejadas, hoy),
    papeles.length > 0 && porAceptar(papeles, esTitular, losDio),
    sinNadie.length > 0 && sinResponsable(sinNadie, porElTitular),
    sinTi.length > 0 && asignaronSinTi(sinTi),
    independencia && miIndependencia(independencia),
    inspecciones > 0 && misInspecciones(inspecciones),
    amenazas > 0 && amenazasPorDecidir(amenazas),
    evaluacion && !dejadas.includes(llaveDeEvaluacion(evaluacion)) && laEvaluacion(evaluacion),
    plan && !noSabe && !dejadas.includes(NO_SE) && miLugar(plan),
  ];
  return filas.filter(fila => !!fila);
}

/** `esTu`: quien lo pone es ese socio. */
export function preguntaQuienFirma(titulo: string, nombre: string, esTu: boolean): ActionQuestion {
  const [autoriza, decide] = esTu
    ? ['tú autorizas', 'decides en ella con tu equipo']
    : ['esa persona autoriza', 'decide en ella con su equipo'];
  // Quien no ha dicho su nombre se llama por lo que hace.
  const sinNombre = nombre.trim().toLowerCase() === NOMBRE_TITULAR;
  const quien = esTu ? 'La firmas tú' : `La firma ${NOMBRE_TITULAR}`;
  return {
    pregunta: esTu || sinNombre ? `¿${quien}: “${titulo}”?` : `¿${nombre} firma “${titulo}”?`,
    texto: `Queda en su alta, como al prepararla: desde ese momento, de los socios sólo ${autoriza} lo que se insiste sin fundamento, y ${decide}. Se puede cambiar después, con su razón.`,
    boton: 'Ponerlo',
  };
}

export const PREGUNTARLE: ActionQuestion = {
  pregunta: '¿Le preguntas al titular?',
  texto:
    'Le sale en tu renglón de “Personas del despacho” que no sabes tu lugar, para que lo ponga él: él compró los lugares. Mientras, Varemo cuenta como estándar.',
  boton: 'Preguntarle',
};
