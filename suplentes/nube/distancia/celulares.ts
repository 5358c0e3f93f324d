// Los celulares con que cada quien sigue las auditorías del despacho. Entran con el código que enseña su compu, y sólo
// llegan a lo que se hace viendo una copia: nada de la gente, de la cuenta ni de las compus.
import { randomBytes } from 'node:crypto';
import type { Despacho, Persona } from '../datos.ts';
import { huellaDeSecreto } from '../datos.ts';
import { exigir, leToca } from '../despacho/quien.ts';
import { fechaDe, type Pedido, rechazar } from '../pedido.ts';
import { epocaDe } from './comun.ts';

declare module '../datos.ts' {
  interface Despacho {
    /** Los que entraron con el código de alguien, por su identidad. */
    celulares?: Record<string, Celular>;
    /** Los códigos que todavía sirven, por la huella de su invitación. */
    porEmparejar?: Record<string, InvitacionDeCelular>;
  }
}

export interface Celular {
  de: string;
  aparato: string;
  /** La huella de su acceso. */
  acceso: string;
  /** La compu que enseñó el código con que entró. */
  en?: string;
  alta: string;
  ultimo?: string;
  /** A dónde van sus avisos, si los prendió. */
  avisos?: string;
  quitado?: { fecha: string; razon: 'cambio_llave' | 'persona' };
}

/** Por su huella: quien lee el disco de la nube no puede entrar con ella. */
export interface InvitacionDeCelular {
  de: string;
  en?: string;
  epoca: number;
  vence: string;
  /** Cifradas con un secreto que la nube no ve. */
  llaves: string;
}

const MINUTOS = 10 * 60_000;
const PIEZA = 8000;
/** De cuántos códigos ya usados se recuerda que sí sirvieron. */
const CODIGOS = 100;

/** Lo que se puede pedir desde un celular. Quién ve y decide qué lo dice cada ruta, como a cualquiera. */
const DESDE_EL_CELULAR: readonly string[] = [
  'GET /v1/hora',
  'POST /v1/vistas',
  'POST /v1/vistas/traer',
  'POST /v1/vistas/abierta',
  'POST /v1/papeles',
  'POST /v1/papeles/como-va',
  'GET /v1/decisiones',
  'POST /v1/decisiones',
  'POST /v1/decisiones/confirmar',
  'POST /v1/decisiones/retirar',
  'POST /v1/conteos',
  'POST /v1/celulares/quitar',
  'POST /v1/compus/quitar',
  'GET /v1/celulares/avisos',
  'POST /v1/celulares/avisos',
];

const celularesDe = ({ celulares = {} }: Despacho) => Object.entries(celulares);

/** De quién es el celular que pide; null si quien pide no es uno. */
export function quienDelCelular(
  despacho: Despacho,
  acceso: string,
  ruta: string,
  ahora: number,
): { persona: Persona; celular: string } | null {
  const [celular, suyo] = celularesDe(despacho).find(([, una]) => una.acceso === acceso) ?? [];
  if (!celular || !suyo) return null;
  const persona = despacho.personas.find(({ id }) => id === suyo.de);
  if (!persona || persona.baja || suyo.quitado)
    return rechazar(
      401,
      'Este celular ya no tiene acceso. Empareja otra vez desde tu compu.',
      persona?.baja ? 'persona' : suyo.quitado?.razon,
    );
  if (!DESDE_EL_CELULAR.includes(ruta)) return rechazar(403, 'Eso se hace desde una compu.');
  suyo.ultimo = fechaDe(ahora);
  return { persona, celular };
}

function olvidarVencidas({ despacho, ahora }: Pick<Pedido, 'despacho' | 'ahora'>): void {
  for (const [cual, { vence }] of Object.entries(despacho.porEmparejar ?? {}))
    if (Date.parse(vence) <= ahora) delete despacho.porEmparejar![cual];
}

/** Los de quien se va: si regresa, empareja otra vez. */
export function quitarLosSuyos({ despacho, ahora }: Pedido, { id }: Persona): void {
  for (const [, suyo] of celularesDe(despacho))
    if (suyo.de === id) suyo.quitado ??= { fecha: fechaDe(ahora), razon: 'persona' };
  olvidarSuCodigo(despacho, id);
}

/** Los que entraron con un código de esa compu y siguen entrando: si se la robaron, alguno puede ser de quien se la llevó. */
export const entraronPor = (despacho: Despacho, compu: string): number =>
  celularesDe(despacho).filter(([, { en, quitado }]) => en === compu && !quitado).length;

/** El que enseña una compu de esa persona, si todavía nadie lo usa. */
export function olvidarSuCodigo({ porEmparejar = {} }: Despacho, persona: string): void {
  for (const [cual, { de }] of Object.entries(porEmparejar))
    if (de === persona) delete porEmparejar[cual];
}

export function invitar(pedido: Pedido) {
  exigir(pedido, 'emparejar_celular');
  const { ahora, compu, cuerpo, despacho, persona } = pedido;
  const { invitacion, epoca, llaves } = cuerpo;
  if (!despacho.copia)
    return rechazar(409, 'Primero se prende la copia para el socio, en “Tu cuenta”.');
  if (epoca !== epocaDe(despacho)) return { ok: false, epoca: epocaDe(despacho) };
  if (!/^[0-9a-f]{64}$/.test(String(invitacion)) || !/^[\w+/=]+$/.test(String(llaves)))
    return rechazar(400, 'Falta con qué emparejarlo.');
  if (String(llaves).length > PIEZA) return rechazar(400, 'Falta con qué emparejarlo.');
  olvidarVencidas(pedido);
  // Un código a la vez: pedir otro deja sin efecto el anterior.
  const deOtros = Object.entries(despacho.porEmparejar ?? {}).filter(
    ([, una]) => una.de !== persona.id,
  );
  const vence = fechaDe(ahora + MINUTOS);
  despacho.porEmparejar = {
    ...Object.fromEntries(deOtros),
    [String(invitacion)]: {
      de: persona.id,
      ...(compu && { en: compu }),
      epoca,
      vence,
      llaves: String(llaves),
    },
  };
  return { ok: true, vence };
}

/** Lo pide el celular, que todavía no tiene acceso. */
export function entrar({ ahora, cuerpo, despacho }: Omit<Pedido, 'persona'>) {
  olvidarVencidas({ ahora, despacho });
  const cual = huellaDeSecreto(String(cuerpo.invitacion ?? ''));
  const suya = Object.hasOwn(despacho.porEmparejar ?? {}, cual)
    ? despacho.porEmparejar?.[cual]
    : undefined;
  const persona = despacho.personas.find(({ id }) => id === suya?.de);
  if (despacho.codigosUsados?.includes(cual))
    return rechazar(
      410,
      'Ese código ya se usó en otro celular. Si no fuiste tú, quítale el acceso desde tu compu, en “Tu celular”.',
    );
  if (!suya || !persona || persona.baja)
    return rechazar(410, 'Ese código ya no sirve: pide otro en tu compu.');
  delete despacho.porEmparejar![cual];
  despacho.codigosUsados = [...(despacho.codigosUsados ?? []), cual].slice(-CODIGOS);
  const acceso = `varemo_${randomBytes(24).toString('base64url')}`;
  const id = `cel_${randomBytes(16).toString('hex')}`;
  const aparato = String(cuerpo.aparato ?? '')
    .replace(/[^\p{L}\p{N} .,-]/gu, '')
    .trim()
    .slice(0, 40);
  despacho.celulares = {
    ...despacho.celulares,
    [id]: {
      de: persona.id,
      aparato,
      acceso: huellaDeSecreto(acceso),
      ...(suya.en && { en: suya.en }),
      alta: fechaDe(ahora),
    },
  };
  return {
    ok: true,
    id,
    acceso,
    epoca: suya.epoca,
    llaves: suya.llaves,
    persona: persona.id,
    nombre: persona.nombre,
    despacho: despacho.nombre,
  };
}

export function lista(pedido: Pedido) {
  const { despacho, persona } = pedido;
  const todos = leToca(pedido, 'cambiar_la_copia');
  return {
    todos,
    epoca: epocaDe(despacho),
    celulares: celularesDe(despacho).flatMap(
      ([id, { acceso: _, avisos: __, en: ___, de, ...suyo }]) => {
        if (!todos && de !== persona.id) return [];
        const { baja, nombre = '' } = despacho.personas.find(una => una.id === de) ?? {};
        // Con su dueño fuera del despacho ya no entra.
        const fuera = baja && !suyo.quitado && { fecha: `${baja}T12:00:00Z`, razon: 'persona' };
        return [{ id, ...suyo, mio: de === persona.id, nombre, ...(fuera && { quitado: fuera }) }];
      },
    ),
  };
}

export function quitar(pedido: Pedido) {
  const { ahora, cuerpo, despacho, persona } = pedido;
  const id = String(cuerpo.id);
  // Uno perdido no deja fuera a los demás.
  if (pedido.celular && id !== pedido.celular) return rechazar(403, 'Eso se hace desde una compu.');
  const suyo = Object.hasOwn(despacho.celulares ?? {}, id) ? despacho.celulares?.[id] : undefined;
  if (!suyo) return rechazar(404, 'No encontré ese celular.');
  if (suyo.de !== persona.id) exigir(pedido, 'cambiar_la_copia');
  suyo.quitado ??= { fecha: fechaDe(ahora), razon: 'persona' };
  return { ok: true };
}

/** La época que sigue. Lo que se decidió con la de antes y no se ha aplicado ya no se aplica. */
export function cambiarLlave(pedido: Pedido) {
  exigir(pedido, 'cambiar_la_copia');
  const { ahora, despacho } = pedido;
  despacho.epoca = epocaDe(despacho) + 1;
  despacho.porEmparejar = {};
  let quitados = 0;
  for (const [, suyo] of celularesDe(despacho))
    if (!suyo.quitado) {
      suyo.quitado = { fecha: fechaDe(ahora), razon: 'cambio_llave' };
      quitados++;
    }
  return { ok: true, epoca: despacho.epoca, quitados };
}
