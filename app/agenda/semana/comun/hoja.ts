// «Lo de tu semana»: de todas las auditorías que ve una persona, sólo lo que le espera a ella.
import type { Pastilla } from '../../../cimientos/panel/comun/estados.ts';
import { hoyIso } from '../../../cimientos/texto/comun/fecha.ts';
import { alfabetico } from '../../../cimientos/texto/comun/orden.ts';
import { correo } from './correo.ts';
import { cosasDe, decideLoDiario, rolesDe } from './cosas.ts';
import { contadas, rango } from './palabras.ts';
import type { SeccionDeLaSemana, WeekAudit, WeekItem, WeekSheet, Yo } from './registros.ts';

/** Vencido, para hoy, para mañana o para pasado mañana. */
export const URGENTE = 2;
const TONOS = ['rojo', 'warn', 'azul', ''];
const SIN_FECHA = 999;

export const SECCIONES: readonly Pick<
  SeccionDeLaSemana,
  'clave' | 'titulo' | 'correo' | 'icono'
>[] = [
  { clave: 'firma', titulo: 'Lo que firmas', correo: 'Lo que firma', icono: 'firma' },
  {
    clave: 'diferencias',
    titulo: 'Diferencias de opinión abiertas',
    icono: 'equipo',
    correo: 'Diferencias de opinión abiertas',
  },
  {
    clave: 'decidir',
    titulo: 'Lo significativo por decidir',
    icono: 'pregunta',
    correo: 'Lo significativo por decidir',
  },
  {
    clave: 'vence',
    titulo: 'Lo que vence esta semana',
    icono: 'calendario',
    correo: 'Lo que vence esta semana',
  },
];

const cuantas = (cosas: readonly WeekItem[]) => cosas.reduce((suma, { n }) => suma + n, 0);
const vencida = ({ dias }: WeekItem) => dias !== null && dias < 0;

const antes = (una: WeekItem, otra: WeekItem): number =>
  (una.dias ?? SIN_FECHA) - (otra.dias ?? SIN_FECHA) ||
  TONOS.indexOf(una.tono) - TONOS.indexOf(otra.tono) ||
  alfabetico(una.auditoria, otra.auditoria);

function loUrgente(cosas: readonly WeekItem[]): WeekItem[] {
  // Con el informe esta semana, no se puede fechar mientras haya una diferencia abierta.
  const conInforme = new Set(
    cosas.filter(({ tipo }) => /^(?:vence-)?informe$/.test(tipo)).map(una => una.abrirClave),
  );
  const urgentes = cosas.filter(
    ({ abrirClave, dias, tipo }) =>
      (dias !== null && dias <= URGENTE) || (tipo === 'diferencias' && conInforme.has(abrirClave)),
  );
  // Por día, que es lo que se lee en cada renglón. Sólo van al final las cartas vencidas que nadie anotó y lo que el
  // cliente debe: son muchas, siguen ahí por semanas y taparían el informe de hoy.
  const alFinal = (una: WeekItem) => vencida(una) && /^vence-(?:carta$|cliente)/.test(una.tipo);
  return urgentes.sort((una, otra) => Number(alFinal(una)) - Number(alFinal(otra)));
}

function titulos(clave: string, cosas: readonly WeekItem[]) {
  const juntos = 'Lo vencido y lo que vence esta semana';
  if (clave === 'vence' && cosas.some(vencida)) return { titulo: juntos, correo: juntos };
  // El encargado no firma.
  if (clave === 'firma' && cosas.every(({ tipo }) => tipo === 'revisar'))
    return { titulo: 'Lo que revisas y apruebas', correo: 'Lo que revisa y aprueba' };
  return {};
}

const lasSecciones = (todas: readonly WeekItem[]): SeccionDeLaSemana[] =>
  SECCIONES.flatMap(seccion => {
    const { clave } = seccion;
    const deFechas = clave === 'vence';
    const cosas = todas.filter(una => una.seccion === clave || (deFechas && una.dias !== null));
    if (cosas.length === 0) return [];
    const roja = cosas.some(({ tono }) => tono === 'rojo');
    return [
      {
        ...seccion,
        ...titulos(clave, cosas),
        cosas,
        cuenta: String(deFechas ? cosas.length : cuantas(cosas)),
        tono: roja ? 'rojo' : clave === 'firma' ? 'azul' : 'warn',
      },
    ];
  });

/** Suman lo mismo que las cuentas de las secciones. */
function lasPastillas(cosas: readonly WeekItem[]): Pastilla[] {
  const de = (...tipos: string[]) => cuantas(cosas.filter(({ tipo }) => tipos.includes(tipo)));
  const conFecha = cosas.filter(({ dias }) => dias !== null);
  const tarde = conFecha.filter(vencida).length;
  const [pronto, diferencias] = [conFecha.length - tarde, de('diferencias')];
  const decidir = cuantas(cosas.filter(({ seccion }) => seccion === 'decidir'));
  const [firmar, revisar] = [de('segunda_firma', 'informe', 'dictamen'), de('revisar')];
  const todas: [number, Pastilla['tono'], string][] = [
    [tarde, 'rojo', contadas(tarde, 'vencida', 'vencidas')],
    [pronto, 'warn', `${contadas(pronto, 'vence', 'vencen')} esta semana`],
    [diferencias, 'warn', contadas(diferencias, 'diferencia de opinión', 'diferencias de opinión')],
    [decidir, 'warn', `${decidir} por decidir`],
    [firmar, 'azul', `${firmar} por firmar`],
    [revisar, 'azul', `${contadas(revisar, 'papel', 'papeles')} para revisar`],
  ];
  return todas.flatMap(([n, tono, texto]) => (n > 0 ? [{ tono, texto }] : []));
}

function laNota(auditorias: number, sinBloque: number, vacia: boolean): string | null {
  if (auditorias === 0)
    return sinBloque > 0
      ? 'Todavía no llega lo de la semana de tus auditorías: sale en cuanto su compu mande su copia con la versión de ahora.'
      : 'Aquí sale lo de la semana de las auditorías que firmas o llevas, en cuanto haya alguna.';
  if (!vacia) return null;
  const [tuyas, abrirlas] =
    auditorias === 1 ? ['tu auditoría', 'abrirla'] : [`tus ${auditorias} auditorías`, 'abrirlas'];
  return `Esta semana no hay nada urgente de ${tuyas}: ni firmas, ni diferencias de opinión, ni algo significativo por decidir, ni fechas. Lo que no corre prisa (revisar papeles o decidir con “Así”) lo ves al ${abrirlas}.`;
}

export interface Opciones {
  /** Lo que no se pudo leer: se dice en la hoja y en su correo. */
  falta?: string | null;
}

/** Quien hace papeles, sólo si nadie más la lleva; la de su equipo, quien la lleva, o un socio en su copia. */
const decideEn = ({ porque, varias }: WeekAudit, { auxiliar, noFirma }: Yo): boolean =>
  !(auxiliar && varias) && !(noFirma && porque === 'equipo');

export function hoja(
  todas: readonly WeekAudit[],
  yo: Yo,
  hoy = new Date(),
  { falta = null }: Opciones = {},
): WeekSheet {
  const abiertas = todas.filter(({ semana }) => semana && !semana.cerrado);
  const suyas = abiertas
    .map(auditoria => ({ auditoria, roles: rolesDe(auditoria, yo) }))
    .filter(({ roles }) => roles.size > 0);
  const cosas = suyas
    .flatMap(({ auditoria, roles }) =>
      cosasDe(auditoria, roles, hoy, decideEn(auditoria, yo), decideLoDiario(auditoria, yo)),
    )
    .sort(antes);
  const sinBloque = todas.filter(({ error, semana }) => !semana && !error).length;
  const [auditorias, vacia] = [suyas.length, cosas.length === 0];
  const conAlgo = new Set(cosas.map(({ abrirClave }) => abrirClave)).size;
  const sin: Omit<WeekSheet, 'correo'> = {
    prendida: true,
    hoy: hoyIso(hoy),
    rango: rango(hoy),
    auditorias,
    conAlgo,
    sinBloque,
    vacia,
    total: cosas.length,
    pastillas: lasPastillas(cosas),
    urgente: loUrgente(cosas),
    secciones: lasSecciones(cosas),
    resumen: vacia
      ? null
      : `${contadas(conAlgo, 'auditoría', 'auditorías')} con algo para ti, de ${auditorias}`,
    nota: falta ?? laNota(auditorias, sinBloque, vacia),
  };
  return { ...sin, correo: correo(sin, yo, hoy) };
}
