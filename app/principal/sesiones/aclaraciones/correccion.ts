// Lo que el asistente recibe para platicar de una corrección que chocó con uno de sus avisos, y quién
// puede platicarla.
import type { WhoAmI } from '../../../comun/nube/registros.ts';
import { ultimoEjercicio } from '../../../comun/nucleo/altas.ts';
import type { Lado } from '../../../comun/sesiones/aclaraciones.ts';
import type { Nube } from '../../nube/nube.ts';
import type { Registro } from '../../nucleo/registro.ts';

/** Una corrección, con lo que aquí se lee de ella. */
export interface Correccion {
  id: string;
  estado: string;
  ejercicio?: string | null;
  origen?: string;
  papel?: string | null;
  rubro?: unknown;
  que?: string | null;
  de?: string | null;
  aviso?: { tipo?: string } | null;
  resuelve?: unknown;
  insiste?: unknown;
  sostenida?: unknown;
  intentos?: unknown;
  pedido?: unknown;
}

type SocioQueFirma = ReturnType<Nube['socioQueFirma']>;

/** Las reglas de las correcciones, del tema que las revisa. */
export interface ReglasDeCorrecciones {
  leer(trabajo: string): Correccion[] | Promise<Correccion[]>;
  importa(correccion: Correccion): string[];
  puedeDecidir(yo: WhoAmI | null, firma: SocioQueFirma): { puede: boolean };
  puedeDecidirEsta(
    yo: WhoAmI | null,
    firma: SocioQueFirma,
    correccion: Correccion,
    encargados: readonly string[],
  ): boolean;
  readonly ORIGENES: Readonly<Record<string, string>>;
  readonly ESPERAN_SOCIO: readonly string[];
  readonly ESPERA_PRUEBA: string;
  readonly DE_HECHOS: readonly string[];
}

interface Piezas {
  reglas: ReglasDeCorrecciones;
  registro: Pick<Registro, 'leerAlta'>;
  nube: Pick<Nube, 'esperarYo' | 'socioQueFirma'>;
}

export interface CorrectionForTalk {
  id: string;
  /** «encargado» cuando quien decide no es el socio que firma. */
  para: Lado | 'encargado';
  papel: string | null;
  rubro: unknown;
  que: string | null;
  [otra: string]: unknown;
}

/** Null si ya no espera a ese lado, o si esta persona no puede decidirla. */
export async function correccionParaPlatica(
  { reglas, registro, nube }: Piezas,
  trabajo: string,
  id: string,
  lado: Lado,
): Promise<CorrectionForTalk | null> {
  const c = (await reglas.leer(trabajo)).find(una => una.id === id);
  if (!c) return null;
  const esperaSocio = reglas.ESPERAN_SOCIO.includes(c.estado);
  const otra = lado === 'socio' ? reglas.ESPERA_PRUEBA : 'aviso';
  if (!esperaSocio && c.estado !== otra) return null;

  let decide: { para: 'socio' | 'encargado'; persona_id: string | null } | null = null;
  if (lado === 'socio') {
    const [yo, alta] = await Promise.all([nube.esperarYo(), registro.leerAlta(trabajo)]);
    const firma = nube.socioQueFirma(alta, c.ejercicio || ultimoEjercicio(alta) || '');
    const despacho = alta?.despacho as { encargado?: string[] } | undefined;
    if (!reglas.puedeDecidirEsta(yo, firma, c, despacho?.encargado ?? [])) return null;
    const { puede } = reglas.puedeDecidir(yo, firma);
    decide = { para: puede ? 'socio' : 'encargado', persona_id: yo?.personaId ?? null };
  }
  return {
    id: c.id,
    para: decide?.para ?? 'persona',
    resuelve: c.resuelve ?? null,
    origen: c.origen ?? null,
    origen_texto: reglas.ORIGENES[c.origen ?? ''] ?? c.origen ?? null,
    papel: c.papel ?? null,
    rubro: c.rubro ?? null,
    que: c.que ?? null,
    de: c.de ?? null,
    aviso: c.aviso ?? null,
    pesa: reglas.importa(c).join(' y ') || null,
    insiste: c.insiste ?? c.sostenida ?? null,
    intentos: c.intentos ?? null,
    estado: c.estado,
    pedido: c.pedido ?? null,
    de_hechos: reglas.DE_HECHOS.includes(c.aviso?.tipo ?? ''),
    ...(decide && { persona_id: decide.persona_id }),
  };
}
