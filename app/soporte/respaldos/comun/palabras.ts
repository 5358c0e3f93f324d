// Cada auditoría y cada prueba de su respaldo, en palabras. Ninguna dice una ruta.
import { conComas } from '../../../cimientos/texto/comun/cifras.ts';
import { cuandoEs } from '../../../cimientos/texto/comun/cuando_fue.ts';
import { conMayuscula } from '../../../cimientos/texto/comun/fecha.ts';
import type {
  BackupAuditState,
  BackupDrill,
  BloqueDePrueba,
  RenglonDeRespaldo,
  Tono,
} from './registros.ts';

/**
 * A state without an entry here is shown in yellow by renglon.
 */
export const TONOS: Readonly<Record<string, Tono>> = {
  al_dia: 'verde',
  atrasado: 'amarillo',
  nunca: 'amarillo',
  falta: 'rojo',
};
const CHIPS: Readonly<Record<string, string>> = {
  al_dia: 'Al día',
  atrasado: 'Atrasado',
  falta: 'Sin respaldo',
};
/**
 * 'nunca' has a tone but no chip of its own, so it reads 'Pendiente', like an unknown state.
 */
export const chipDe = (estado: string): string => CHIPS[estado] ?? 'Pendiente';

/** Para el diagnóstico. */
export const RAZONES: Readonly<Record<string, string>> = {
  sin_escribir: 'no se pudo escribir en su carpeta',
  sin_destino: 'la carpeta que se eligió no está',
  destino_prohibido: 'la carpeta que se eligió está dentro de la auditoría',
  sin_alta: 'su carpeta de trabajo no tiene alta',
};
/** La razón de la que sigue en la lista de esta compu y no se puede leer: se movió, se dañó o no está su disco. */
export const SIN_CARPETA = 'sin_carpeta';
/** Quien trabaja por su cuenta no tiene con qué cerrarlo. */
export const SIN_DESPACHO = 'sin_despacho';
export const SIN_ONEDRIVE =
  'Esta compu no tiene OneDrive: elige dónde guardar el respaldo (otro disco o una carpeta de tu despacho).';
export const YA_NO_ESTA =
  'El respaldo que se guardó ya no está en su carpeta. Pica “Respaldar ahora” para guardar uno nuevo.';
const SIN_LEERLO =
  'Algo falló al leer el respaldo que se acaba de guardar, así que no se pudo comprobar. Vuelve a picar “Probar el respaldo” en un momento.';
/**
 * sin_probar is what separates this from a failed drill, since ok is false in both.
 */
export const NO_SE_PROBO: BackupDrill = {
  fecha: '',
  ok: false,
  sin_probar: true,
  texto: SIN_LEERLO,
};

const KB = 1024;
const MB = KB * KB;
const GB = KB * MB;

/**
 * Units are powers of 1024, so 212,000,000 bytes read as '202 MB'. Below 10 MB one decimal is
 * kept: 5,000,000 gives '4.8 MB'. Anything that is not a finite number counts as zero, and the
 * smallest result is '1 KB'.
 */
export function bytes(valor: unknown): string {
  const mide = typeof valor === 'number' && Number.isFinite(valor) ? valor : 0;
  if (mide < MB) return `${Math.max(1, Math.round(mide / KB))} KB`;
  if (mide < GB) return `${(mide / MB).toFixed(mide < 10 * MB ? 1 : 0)} MB`;
  return `${(mide / GB).toFixed(1)} GB`;
}

/** «OneDrive - Despacho Ejemplo», como lo nombra el sistema, es «el OneDrive de Despacho Ejemplo». */
export function nombreOneDrive(lugar: string | null | undefined): string {
  // The prefix goes only when a hyphen follows it, with or without spaces. A bare 'OneDrive'
  // survives this step, which is why the next line tests for it as well as for an empty name.
  const suyo = (lugar ?? '').replace(/^OneDrive\s*-\s*/i, '').trim();
  return suyo === '' || /^OneDrive$/i.test(suyo) ? 'tu OneDrive' : `el OneDrive de ${suyo}`;
}

/**
 * The branches go by state first, and razon is looked at only once the state is known to be
 * 'falta'.
 */
function textoDe({ estado, ultimo, razon, texto }: BackupAuditState, ahora: number): string {
  const cuando = cuandoEs(ultimo?.fecha, ahora);
  if (estado === 'al_dia') {
    // A count of zero or a missing one is shown as one copy, because an audit that is up to date
    // has at least the last one.
    const copias = ultimo?.guardadas || 1;
    const cuantas = `${copias} ${copias === 1 ? 'copia' : 'copias'}`;
    return [conMayuscula(cuando), cuantas, bytes(ultimo?.bytes)].join(' · ');
  }
  if (estado === 'atrasado')
    return `El último, ${cuando}: Varemo lo intenta otra vez solo mientras está abierto.`;
  // Catches 'nunca' and also any state this code does not know.
  if (estado !== 'falta')
    return 'Todavía sin respaldo: el primero sale en unos minutos, con Varemo abierto.';
  if (razon === 'sin_onedrive') return 'Espera a que elijas dónde guardarlo.';
  if (razon === SIN_DESPACHO) return 'Copia su carpeta de trabajo a otro disco.';
  // When cuando is empty the second sentence disappears and only the first is left.
  if (razon === SIN_CARPETA)
    return `No se puede leer su carpeta.${cuando && ` Su último respaldo se guardó ${cuando}.`}`;
  // Reasons without wording of their own, such as 'sin_escribir', use the text that came with the
  // state.
  return texto || 'No se pudo respaldar.';
}

/**
 * Fills the gaps so the row has no undefined fields here: a missing empresa becomes an empty
 * string and a missing razon becomes null.
 */
export const renglon = (una: BackupAuditState, ahora = Date.now()): RenglonDeRespaldo => ({
  empresa: una.empresa ?? '',
  estado: una.estado,
  razon: una.razon ?? null,
  tono: TONOS[una.estado] ?? 'amarillo',
  chip: chipDe(una.estado),
  texto: textoDe(una, ahora),
});

/**
 * Returns a fragment that starts with its own semicolon, to be attached to a sentence, or nothing
 * when there were no changes.
 */
const desdeEntonces = (cambios: number): string => {
  if (cambios === 0) return '';
  return cambios === 1
    ? '; desde entonces cambió 1 en tu carpeta, que va en el siguiente'
    : `; desde entonces cambiaron ${conComas(cambios)} en tu carpeta, que van en el siguiente`;
};

/**
 * Null means there is no drill to show. sin_probar has to be checked before ok: a drill that could
 * not run also has ok false, and would otherwise be reported in red as a bad backup.
 */
export function textoSimulacro(
  prueba: BackupDrill | null | undefined,
  ahora = Date.now(),
): BloqueDePrueba | null {
  if (!prueba) return null;
  if (prueba.sin_probar)
    return {
      tono: 'amarillo',
      titulo: 'No se pudo probar el respaldo',
      chip: 'Sin probar',
      texto: prueba.texto || SIN_LEERLO,
    };
  if (!prueba.ok) {
    const cuantos = prueba.problemas?.length ?? 0;
    const cuales =
      cuantos === 1
        ? 'un archivo no salió igual'
        : `${conComas(cuantos)} archivos no salieron iguales`;
    return {
      tono: 'rojo',
      titulo: 'El respaldo no pasó la prueba',
      texto: prueba.texto || `Al regresarlo, ${cuales}. Mañana sale uno nuevo completo.`,
    };
  }
  // The nested defaults let a drill without despues, or with only one of its counts, be read as
  // zero changes.
  const { archivos = 0, despues: { cambiaron = 0, nuevos = 0 } = {} } = prueba;
  // The sentence below already says 'el de', so a leading 'el ' is removed to avoid repeating the
  // article.
  const cuando = cuandoEs(prueba.de, ahora).replace(/^el /, '');
  const iguales = `${conComas(archivos)} ${archivos === 1 ? 'archivo igual' : 'archivos iguales'}`;
  // With 412 files, 2 changed and 1 new, it says '412 archivos iguales' and then that 3 changed
  // since, to go in the next backup.
  return {
    tono: 'verde',
    titulo: 'El respaldo sirve',
    texto: `Se regresó el de ${cuando} a una carpeta aparte y salió completo: ${iguales} a como estaban${desdeEntonces(cambiaron + nuevos)}. Esa carpeta ya se borró.`,
  };
}
