// Los planes de Claude y cuál cuenta en esta compu: Claude Code dice la familia de la cuenta, pero no
// distingue Max de Ultra ni qué asiento de Team es; eso lo escoge la persona.

/** Del más chico al más grande. Los ids no cambian: están guardados aquí y en la nube del despacho. */
export const PLANES = [
  { id: 'pro', nombre: 'Pro', veces: 1, sesion: 1 },
  { id: 'team_estandar', nombre: 'Team estándar', veces: 1.25, sesion: 1.25 },
  { id: 'max_5x', nombre: 'Max', veces: 5, sesion: 5 },
  { id: 'team_premium', nombre: 'Team premium', veces: 6.25, sesion: 6.25 },
  { id: 'max_20x', nombre: 'Ultra', veces: 10, sesion: null },
] as const;

export type PlanId = (typeof PLANES)[number]['id'];

export interface PlanSize {
  id: PlanId;
  nombre: string;
  /** Cuántas veces lo de Pro, a la semana y en cada sesión de 5 horas (null: no la tiene). */
  veces: number;
  sesion: number | null;
  /** Nadie lo escogió: es el más chico de su familia. */
  supuesto: boolean;
}

export interface ClaudePlan {
  /** La familia, como la dice Claude Code; falta si no hay cuenta conectada. */
  detectado?: string | null;
  /** Cómo se entró a la cuenta. */
  metodo?: string | null;
  elegido: PlanId | null;
}

/** Lo que puede ser una cuenta de cada familia, con el más chico primero. */
const FAMILIAS: Readonly<Record<string, readonly PlanId[]>> = {
  pro: ['pro'],
  max: ['max_5x', 'max_20x'],
  team: ['team_estandar', 'team_premium'],
  ultra: ['max_20x'],
  // Su límite lo fija un contrato.
  enterprise: [],
};

/** Con una clave de API no hay límite de plan: se paga lo que se usa. */
export const CLAVE_DE_API = 'api_key';

export const esPlan = (id: unknown): id is PlanId => PLANES.some(plan => plan.id === id);
export const planDe = (id: PlanId) => PLANES.find(plan => plan.id === id)!;

/** Lo que puede ser una cuenta de esa familia, o null si no es una de las conocidas. */
export function deFamilia(detectado: string | null | undefined): readonly PlanId[] | null {
  const familia = (detectado ?? '').toLowerCase();
  return Object.hasOwn(FAMILIAS, familia) ? FAMILIAS[familia]! : null;
}

/** El tamaño que cuenta; null si no hay límite de plan o no se sabe. */
export function vecesDe({ detectado, metodo, elegido }: ClaudePlan): PlanSize | null {
  if (metodo === CLAVE_DE_API) return null;
  const suyos = deFamilia(detectado);
  const cuenta = esPlan(elegido) && (!suyos || suyos.includes(elegido)) ? elegido : null;
  const id = cuenta ?? suyos?.[0];
  return id ? { ...planDe(id), supuesto: !cuenta && suyos!.length > 1 } : null;
}

/** Las veces de Pro con que se guardó una medida. El 20 es de cuando Ultra se llamaba Max 20x. */
export function vecesGuardadas(guardado: unknown): number | null {
  if (typeof guardado === 'object' && guardado !== null) {
    const { id, veces } = guardado as { id?: unknown; veces?: unknown };
    return esPlan(id) ? planDe(id).veces : vecesGuardadas(Number(veces));
  }
  const veces = Number(guardado);
  if (!(veces > 0 && Number.isFinite(veces))) return null;
  return veces === 20 ? 10 : veces;
}
