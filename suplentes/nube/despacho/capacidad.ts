// Cuántos papeles hace a la semana cada persona del despacho, y los que le faltan a cada auditoría: con eso cada compu
// calcula si el equipo alcanza. El nombre de la empresa viene cifrado.
import type { Compu } from '../datos.ts';
import { DIA, esHuella, exigirCifrado, type Pedido, rechazar } from '../pedido.ts';
import { type DeCual, type Junta, laSuya, lasQueJuzgan } from './juntas.ts';
import { sigueEntrando } from './papel.ts';
import { leToca } from './quien.ts';

declare module '../datos.ts' {
  interface Compu {
    puede?: LoQuePuede;
  }
}

interface PorHacer {
  visita: string | null;
  corridas: number;
  desde: string | null;
  hasta: string | null;
  hasta_que: string | null;
}

interface AuditoriaPorHacer {
  empresa: string;
  ejercicio: string;
  nombre: string;
  grupos: PorHacer[];
}

export interface LoQuePuede {
  por_semana: number;
  hace_papeles: boolean;
  plan: string | null;
  auditorias: AuditoriaPorHacer[];
}

const palabra = (valor: unknown, forma: RegExp) =>
  typeof valor === 'string' && forma.test(valor) ? valor : null;
const dia = (valor: unknown) => palabra(valor, /^\d{4}-\d\d-\d\d$/);
const clave = (valor: unknown) => palabra(valor, /^[a-z_]{1,30}$/);

function leerAuditoria(dicha: Partial<AuditoriaPorHacer> | null): AuditoriaPorHacer {
  const { empresa, ejercicio, nombre, grupos } = dicha ?? {};
  if (!esHuella(empresa) || !/^\d{4}$/.test(String(ejercicio)) || !Array.isArray(grupos))
    return rechazar(400, 'Falta de qué auditoría son los papeles.');
  return {
    empresa,
    ejercicio: String(ejercicio),
    nombre: exigirCifrado(nombre),
    grupos: grupos.slice(0, 4).map((uno: Partial<PorHacer> | null) => ({
      visita: clave(uno?.visita),
      hasta_que: clave(uno?.hasta_que),
      desde: dia(uno?.desde),
      hasta: dia(uno?.hasta),
      corridas: Math.max(0, Math.floor(Number(uno?.corridas) || 0)),
    })),
  };
}

export function poder({ despacho, compu, cuerpo }: Pedido) {
  const suya = compu && despacho.compus[compu];
  const { por_semana, hace_papeles, plan, auditorias } = cuerpo;
  if (!suya || typeof por_semana !== 'number' || !(por_semana >= 0))
    return rechazar(400, 'Falta qué compu es o cuántos papeles hace.');
  suya.puede = {
    por_semana,
    hace_papeles: hace_papeles === true,
    plan: palabra(plan, /^[\p{L} ]{1,30}$/u),
    auditorias: Array.isArray(auditorias) ? auditorias.map(leerAuditoria) : [],
  };
  return { ok: true };
}

/** Lo de los demás: lo suyo, quien pregunta ya lo sabe. */
export function capacidad(pedido: Pedido) {
  const { despacho, persona, compu, ahora } = pedido;
  const vivas = Object.entries(despacho.compus).filter(
    ([, una]) =>
      una.puede && sigueEntrando(despacho, una) && Date.parse(una.vista) > ahora - 30 * DIA,
  ) as [string, Compu & { puede: LoQuePuede }][];
  const personas = despacho.personas.flatMap(una => {
    // El límite es de la persona, no de cada compu.
    const [suya] = vivas
      .flatMap(([, { de, puede }]) => (de === una.id ? puede : []))
      .sort((a, b) => b.por_semana - a.por_semana);
    if (!suya || una === persona || una.baja) return [];
    const { auditorias: _, ...puede } = suya;
    return { nombre: una.nombre, ...puede };
  });
  const propia = compu ? despacho.compus[compu] : null;
  const laJunta = (una: DeCual, de: string | null) => lasQueJuzgan(despacho, una, de)[0];
  const mias = new Set(
    (propia?.auditorias ?? []).map(({ huella: empresa, ejercicio }) =>
      laJunta({ empresa, ejercicio }, compu),
    ),
  );
  // A cada equipo le faltan los suyos, aunque sean del mismo cliente y año.
  const auditorias = new Map<
    Junta | undefined,
    Omit<AuditoriaPorHacer, 'nombre'> & { nombre: string | null }
  >();
  for (const [cual, { puede }] of vivas)
    for (const una of cual === compu ? [] : puede.auditorias) {
      const junta = laJunta(una, cual);
      // De la que no lleva no se le cree nada; y quien no probó que es de ese equipo no habla por él.
      const yaLoDijeron = auditorias.has(junta) && !junta?.quienes.includes(cual);
      if (mias.has(junta) || yaLoDijeron || !laSuya(despacho, una, cual)) continue;
      const seVe = leToca({ ...pedido, compu: cual }, 'ver_auditoria', una.empresa, una.ejercicio);
      auditorias.set(junta, { ...una, nombre: seVe ? una.nombre : null });
    }
  return { yo: persona.nombre, personas, auditorias: [...auditorias.values()] };
}
