// Los archivos que van con un mensaje. Se guardan en la carpeta del equipo, como cualquier otra
// evidencia, y al asistente se le dice dónde quedaron.
import { basename, join } from 'node:path';
import { BAJARLO, puerta } from '../../../../cimientos/carpetas/principal/puerta.ts';
import type { Alta } from '../../../../cimientos/nucleo/comun/registros.ts';
import { anoPedido, ejercicioDe } from '../../../../cimientos/nucleo/principal/ano.ts';
import { hoyIso } from '../../../../cimientos/texto/comun/fecha.ts';
import type { Contenido } from '../../comun/mensajes.ts';

export const MAXIMO = 10;
export const PESO = 50 * 2 ** 20;
export const IMAGEN = /\.(png|jpe?g|gif|webp|hei[cf]|tiff?|bmp)$/i;

export interface SavedAttachment {
  nombre: string;
  /** Su lugar dentro de la carpeta del equipo, con diagonales de las de siempre. */
  relativa: string;
  ruta: string;
  /** Es una foto; ya leída, dice si va dentro del mensaje. */
  imagen: boolean;
  /** Se copió ahora; si no, ya estaba de antes. */
  nuevo: boolean;
}

export interface ChatImage {
  tipo: 'image/png' | 'image/jpeg';
  /** En base64. */
  datos: string;
}

/** Desde dónde se mandaron. */
export interface Contexto {
  origen: 'chat' | 'aclaracion';
  rubro?: unknown;
  papel?: string | null;
}

/** La carpeta del equipo en el año en que se mandan, o null. */
export const carpetaEquipo = (trabajo: string, alta: Alta | null): string | null =>
  alta?.ejercicios?.[ejercicioDe(trabajo, alta) ?? '']?.carpetas?.equipo || null;

async function fallaDe(ruta: string): Promise<string | null> {
  const nombre = `“${basename(ruta)}”`;
  const datos = await puerta.datos(ruta);
  if (!datos) return `No encontré ${nombre}.`;
  if (datos.carpeta) return `${nombre} no es un archivo: sube los archivos de la carpeta.`;
  if (datos.bytes > PESO)
    return `${nombre} pesa más de 50 MB: súbelo directo a la carpeta del equipo.`;
  return null;
}

/** El nombre con que cualquier compu y cualquier nube lo aceptan. */
export const nombreParaTodos = (nombre: string): string =>
  nombre.replace(/[\\/:*?"<>|\x00-\x1f\x7f]/g, '-').replace(/[\s.]+$/, '') || 'archivo';

/** Quita lo que se acaba de copiar: su mensaje no salió, y al mandarlo otra vez quedaría dos veces. */
export const deshacer = (guardados: readonly SavedAttachment[]): Promise<unknown> =>
  Promise.allSettled(guardados.filter(g => g.nuevo).map(g => puerta.quitar(g.ruta)));

/**
 * Copia los archivos a la carpeta del equipo, en la del día. Si uno no se puede, ninguno. `yaEsta`
 * contesta el lugar de uno que ya se había subido.
 */
export async function guardar(
  equipo: string | null,
  rutas: readonly string[],
  yaEsta: (origen: string) => Promise<string | null> = async () => null,
  ahora = new Date(),
): Promise<{ guardados: SavedAttachment[] } | { error: string }> {
  const suya = equipo ? await puerta.datos(equipo) : null;
  if (equipo && !suya)
    return {
      error:
        'No encuentro la carpeta del equipo, donde se guarda lo que subes: si vive en otro disco, conéctalo y mándalo otra vez.',
    };
  if (!equipo || !suya?.carpeta)
    return {
      error:
        'Esta auditoría no tiene carpeta del equipo: ahí se guarda lo que subes. Revísala en el alta.',
    };
  if (rutas.length > MAXIMO) return { error: 'Van 10 archivos por mensaje como máximo.' };
  for (const ruta of rutas) {
    const error = await fallaDe(ruta);
    if (error) return { error };
  }
  const guardados: SavedAttachment[] = [];
  const dia = hoyIso(ahora);
  const carpeta = join(equipo, 'Del chat', dia);
  try {
    for (const origen of rutas) {
      // El que sólo está en la nube baja al leerlo.
      await puerta.huella(origen, BAJARLO);
      const previa = await yaEsta(origen);
      const suNombre = nombreParaTodos(basename(origen));
      const relativa =
        previa ?? `Del chat/${dia}/${await puerta.copiar(origen, carpeta, suNombre)}`;
      const nombre = basename(relativa);
      const ruta = join(equipo, relativa);
      guardados.push({ nombre, relativa, ruta, imagen: IMAGEN.test(nombre), nuevo: !previa });
    }
  } catch (error) {
    await deshacer(guardados);
    throw error;
  }
  return { guardados };
}

export const rubroDe = ({ rubro }: Contexto) =>
  rubro === undefined || rubro === null ? '' : `${rubro}`;

export const rutaConstancia = (trabajo: string): string =>
  join(trabajo, '_control', 'adjuntos.jsonl');

/** Deja constancia, para que el legajo sepa a qué rubro va cada uno, y de qué año: dos pueden usar la misma carpeta. */
export async function anotar(
  trabajo: string,
  guardados: readonly SavedAttachment[],
  contexto: Contexto,
  ahora = new Date(),
): Promise<void> {
  const nuevos = guardados.filter(g => g.nuevo);
  if (nuevos.length === 0) return;
  await puerta.agregar(
    rutaConstancia(trabajo),
    nuevos.map(({ relativa }) => ({
      tipo: 'subido',
      t: ahora.toISOString(),
      relativa,
      origen: contexto.origen,
      rubro: rubroDe(contexto) || null,
      papel: contexto.papel || null,
      ejercicio: anoPedido(trabajo),
    })),
  );
}

/** Lo que se le dice al asistente de los archivos. A la carpeta de verdad no entra: los abre en `copia`. */
export function nota(
  guardados: readonly SavedAttachment[],
  contexto: Contexto,
  copia: string | null,
): string {
  const uno = guardados.length === 1;
  const rubro = rubroDe(contexto);
  const lista = guardados.map(
    ({ relativa, imagen }) => `“${relativa}”${imagen ? ' (la foto va en este mensaje)' : ''}`,
  );
  const enDelChat = `${uno ? 'se queda' : 'se quedan'} en “Del chat”`;
  // Quien sólo platica no puede traerlo ni clasificarlo.
  const sinRubro =
    contexto.origen === 'chat'
      ? `Si ${uno ? 'es' : 'son'} de un rubro o de un papel, ${uno ? 'clasifícalo' : 'clasifícalos'} con \`legajo.py clasificar\` para que ${uno ? 'vaya' : 'vayan'} a su rubro en el legajo; si no, ${enDelChat}.`
      : `En el legajo, ${enDelChat}.`;
  const destino = rubro
    ? `Ya ${uno ? 'quedó' : 'quedaron'} con el rubro ${rubro}${contexto.papel ? ` (${contexto.papel})` : ''}: van a su carpeta en el legajo.`
    : sinRubro;
  const como =
    contexto.origen === 'chat'
      ? `${uno ? 'tráelo' : 'tráelos'} con \`espejo_carpeta.py lo_nuevo --de equipo\``
      : `${uno ? 'búscalo' : 'búscalos'} ahí al rato`;
  const donde = copia
    ? `Ya ${uno ? 'está' : 'están'} en ese espejo, con esa misma ruta dentro de “${copia}”: ${uno ? 'ábrelo' : 'ábrelos'} ahí.`
    : `A ese espejo todavía no ${uno ? 'llega' : 'llegan'}: ${como}.`;
  return `[Subí ${uno ? 'un archivo' : `${guardados.length} archivos`} desde el chat. La app ${uno ? 'lo guardó' : 'los guardó'} en la carpeta del equipo: ${lista.join(', ')}. Para usarlo como evidencia, entra por el espejo del equipo y el portero, como cualquier otro. ${donde} ${destino}]`;
}

/** Lo que se le dice al asistente cuando la persona sólo manda archivos. */
const SIN_TEXTO = 'Te mando esto.';
const NOTA = /\n\n\[Subí (?:un archivo|\d+ archivos) desde el chat\. .*\]$/gm;

/** Lo que la persona escribió, sin lo que `nota` le dijo al asistente, y cómo se llaman los archivos que mandó. */
export function sinNota(texto: string): { texto: string; archivos?: string[] } {
  const notas = texto.match(NOTA);
  if (!notas) return { texto };
  const archivos = notas.flatMap(una => {
    const [, lista = ''] = /carpeta del equipo: (.*?)\. Para usarlo/.exec(una) ?? [];
    // Un nombre puede llevar sus propias comillas.
    const suyos = lista.matchAll(/“(.+?)”(?=, “Del chat| \(la foto|$)/g);
    return [...suyos].map(([, relativa]) => basename(relativa!));
  });
  const escrito = texto.replace(NOTA, '');
  return { texto: escrito === SIN_TEXTO ? '' : escrito, archivos };
}

/** El mensaje completo: su texto, la nota de los archivos y las fotos que van adentro. */
export function contenido(
  texto: string,
  guardados: readonly SavedAttachment[],
  fotos: readonly ChatImage[],
  contexto: Contexto,
  copia: string | null,
): Contenido {
  if (guardados.length === 0) return texto;
  return [
    { type: 'text', text: `${texto || SIN_TEXTO}\n\n${nota(guardados, contexto, copia)}` },
    ...fotos.map(({ tipo, datos }) => ({
      type: 'image' as const,
      source: { type: 'base64' as const, media_type: tipo, data: datos },
    })),
  ];
}
