// Lo que se escribió en una hoja y no se mandó. Se queda en esta compu: no es evidencia.

export const LLAVE = 'varemo-borradores';
export const MAX_BORRADORES = 40;
export const MAX_DIAS = 60;
export const AVISO = 'Aquí sigue lo que escribiste y no mandaste.';

const DIA_MS = 86_400_000;
/** El nombre de quien usa esta compu, en el mismo almacén: en una pueden trabajar varias personas. */
const QUIEN = 'varemo-quien';

/** Cualquier cosa que lea y escriba un valor con nombre (el guardado de la página, por ejemplo). */
export interface Almacen {
  getItem(nombre: string): string | null;
  setItem(nombre: string, valor: string): void;
}

interface Borrador {
  texto: string;
  cuando: number;
  /** Quién lo escribió, si ya había dicho su nombre. */
  de?: string;
}

type Borradores = Map<string, Partial<Borrador> | null>;

/** De qué es el texto, o null si falta alguna parte: lo de una auditoría nunca sale en otra. */
export function llaveDe(...partes: unknown[]): string | null {
  const limpias = partes.map(parte =>
    String(parte ?? '')
      .replace(/\s+/g, ' ')
      .trim(),
  );
  return limpias.length > 0 && limpias.every(Boolean) ? limpias.join('|') : null;
}

/** Lo que la persona siguió escribiendo mientras salía lo que mandó; si lo cambió por otra cosa, toda. */
export function loQueSiguio(escrito: string, mandado: string): string {
  const hoy = escrito.trim();
  if (!mandado) return '';
  return hoy.startsWith(mandado) ? hoy.slice(mandado.length).replace(/^[\s,.;]+/, '') : hoy;
}

/**
 * La parte de la llave que nombra un pendiente. El de una copia sólo trae su número, y cada compu
 * numera los suyos: por eso lleva delante la compu de donde viene.
 */
export function dePendiente(
  pendiente: { llave?: string; id?: string | number } | null | undefined,
  compu?: string | null,
): string {
  if (pendiente?.llave) return pendiente.llave;
  const id = String(pendiente?.id ?? '');
  return id && `${compu ?? ''}:${id}`;
}

function leer(almacen: Almacen): Borradores {
  try {
    const dato: unknown = JSON.parse(almacen.getItem(LLAVE) ?? '{}');
    if (dato && typeof dato === 'object' && !Array.isArray(dato))
      return new Map(Object.entries(dato));
  } catch {
    // Lo que no se lee cuenta como ninguno; lo siguiente que se escriba lo repone.
  }
  return new Map();
}

/** `llave` es la del que se acaba de poner. Contesta si se escribió. */
function escribir(almacen: Almacen, todos: Borradores, llave: string): boolean {
  for (const vieja of [...todos.keys()].slice(0, -MAX_BORRADORES)) todos.delete(vieja);
  // Si ya no caben, se van primero los más viejos; lo que se acaba de escribir, nunca cortado.
  for (;;) {
    try {
      almacen.setItem(LLAVE, JSON.stringify(Object.fromEntries(todos)));
      return true;
    } catch {
      const [vieja] = todos.keys();
      if (vieja === undefined || vieja === llave) return false;
      todos.delete(vieja);
    }
  }
}

/** Guarda lo escrito como lo más nuevo; un texto en blanco lo quita. Contesta si se escribió. */
export function guardar(
  almacen: Almacen | null | undefined,
  llave: string | null,
  texto: string,
  ahora = Date.now(),
): boolean {
  if (!almacen || !llave) return false;
  const todos = leer(almacen);
  todos.delete(llave);
  const de = almacen.getItem(QUIEN)?.trim();
  if (texto.trim()) todos.set(llave, { texto, cuando: ahora, ...(de && { de }) });
  return escribir(almacen, todos, llave);
}

/** Con quién y cuándo lo escribió. Si en `llave` ya hay algo, espera a que se mande. */
export function mudar(almacen: Almacen, deAntes: string | null, llave: string | null): void {
  if (!deAntes || !llave || !traer(almacen, deAntes) || traer(almacen, llave)) return;
  const todos = leer(almacen);
  todos.set(llave, todos.get(deAntes)!);
  todos.delete(deAntes);
  escribir(almacen, todos, llave);
}

export function traer(
  almacen: Almacen | null | undefined,
  llave: string | null,
  ahora = Date.now(),
): string {
  if (!almacen || !llave) return '';
  const borrador = leer(almacen).get(llave);
  if (typeof borrador?.texto !== 'string') return '';
  return ahora - (borrador.cuando || 0) > MAX_DIAS * DIA_MS ? '' : borrador.texto;
}

export const llaves = (almacen: Almacen): string[] => [...leer(almacen).keys()];

/** Lo que se dice al regresarlo: lo pudo escribir alguien más. */
export function avisoDe(almacen: Almacen, llave: string | null): string {
  const de = llave && leer(almacen).get(llave)?.de;
  const hoy = almacen.getItem(QUIEN)?.trim();
  return de && hoy && de !== hoy ? `Aquí sigue lo que escribió ${de} y no mandó.` : AVISO;
}

export const quitar = (almacen: Almacen | null | undefined, llave: string | null): boolean =>
  guardar(almacen, llave, '');

/** El guardado de la página si se puede leer; si no, uno que dura lo que la aplicación abierta. */
export function almacenDe(local: Almacen | null | undefined): Almacen {
  try {
    if (local) {
      local.getItem(LLAVE);
      return local;
    }
  } catch {
    // Un guardado bloqueado truena al leerlo.
  }
  const valores = new Map<string, string>();
  return {
    getItem: nombre => valores.get(nombre) ?? null,
    setItem: (nombre, valor) => void valores.set(nombre, valor),
  };
}
