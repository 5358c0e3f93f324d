// La hoja «Respaldo» entera, de lo que contesta el programa.
import { cuandoEs } from '../../../cimientos/texto/comun/cuando_fue.ts';
import { conMayuscula } from '../../../cimientos/texto/comun/fecha.ts';
import { elPeor, noPasa } from '../../../equipo/reparto/comun/respaldo.ts';
import {
  chipDe,
  nombreOneDrive,
  RAZONES,
  renglon,
  SIN_CARPETA,
  SIN_DESPACHO,
  SIN_ONEDRIVE,
  TONOS,
  textoSimulacro,
  YA_NO_ESTA,
} from './palabras.ts';
import type {
  BackupAuditState,
  BackupDrill,
  BackupView,
  DestinoDelRespaldo,
  RenglonDeRespaldo,
  UltimoBueno,
} from './registros.ts';

export interface ComoSeVe {
  ahora?: number;
  prefs?: DestinoDelRespaldo;
  /** La prueba que se acaba de hacer. */
  simulacro?: BackupDrill | null;
}

const SIN_AUDITORIAS: BackupView = {
  tono: null,
  titulo: 'Todavía no hay nada que respaldar',
  texto: 'En cuanto des de alta una auditoría, Varemo la respalda cada día.',
  detalle: 'Con tu primera auditoría',
  auditorias: [],
  pideDestino: false,
  donde: null,
  simulacro: null,
  puedeProbar: false,
};

const momento = (fecha: string | undefined) => Date.parse(fecha ?? '');

/** La que todavía dice algo cierto: una que falló deja de contar cuando se guarda otro respaldo. */
export function pruebaVigente({ simulacro, ultimo }: BackupAuditState): BackupDrill | null {
  if (!simulacro) return null;
  if (!simulacro.ok && !(momento(simulacro.fecha) >= momento(ultimo?.fecha))) return null;
  return simulacro.razon === 'sin_respaldo' ? { ...simulacro, texto: YA_NO_ESTA } : simulacro;
}

function suRenglon(una: BackupAuditState, falla: boolean, ahora: number): RenglonDeRespaldo {
  const suyo = renglon(una, ahora);
  if (!falla || !['al_dia', 'atrasado'].includes(una.estado)) return suyo;
  const yaNoEsta = una.simulacro?.razon === 'sin_respaldo';
  const texto = `Su último respaldo ${yaNoEsta ? 'ya no está en su carpeta' : 'no pasó la prueba'}.`;
  return { ...suyo, tono: 'rojo', chip: 'No pasó', texto };
}

type Cabeza = Pick<BackupView, 'titulo' | 'texto' | 'detalle'>;

function cabeza(
  peor: BackupAuditState,
  todas: readonly BackupAuditState[],
  nuevo: UltimoBueno | undefined,
  { donde, elegido }: Pick<BackupView, 'donde' | 'elegido'>,
  ahora: number,
): Cabeza {
  const una = todas.length === 1;
  const asi = todas.filter(({ estado }) => estado === peor.estado).length;
  if (peor.estado === 'falta')
    return {
      titulo:
        asi === 1
          ? 'Una auditoría no se pudo respaldar'
          : `${asi} auditorías no se pudieron respaldar`,
      texto: peor.texto || 'Revisa tu OneDrive: Varemo lo intenta otra vez solo.',
      detalle: 'No se pudo respaldar',
    };
  if (peor.estado === 'atrasado') {
    const hay = asi === 1 ? 'Hay un respaldo atrasado' : `Hay ${asi} respaldos atrasados`;
    return {
      titulo: una ? 'Tu auditoría tiene su respaldo atrasado' : hay,
      texto:
        'El último bueno es de hace más de un día. Varemo lo intenta otra vez solo mientras está abierto, o pícale a “Respaldar ahora”.',
      detalle: `Atrasado: ${cuandoEs(peor.ultimo?.fecha, ahora)}`,
    };
  }
  if (peor.estado === 'nunca')
    return {
      titulo: 'Todavía sin respaldo',
      texto: 'El primero sale en unos minutos, con Varemo abierto. Después, uno cada día.',
      detalle: 'El primero, en unos minutos',
    };
  return {
    titulo: una ? 'Tu auditoría está respaldada' : 'Tus auditorías están respaldadas',
    texto: `Cada día, en ${donde?.nombre ?? 'tu OneDrive'}, ${una ? 'cerrada' : 'cerradas'} con la llave de tu despacho: sin ella nadie ${una ? 'la' : 'las'} puede abrir${elegido ? '' : ', ni Microsoft'}.`,
    detalle: conMayuscula(cuandoEs(nuevo?.fecha, ahora)),
  };
}

const SIN_DONDE: Cabeza = {
  titulo: 'Sin respaldo: esta compu no tiene OneDrive',
  texto:
    'Elige dónde guardarlo: otro disco o una carpeta de tu despacho. Va cerrado con la llave de tu despacho y nunca a la nube de Varemo.',
  detalle: 'Sin OneDrive',
};

/** No falló nada: sin la llave de un despacho, Varemo no lo hace. Qué hacer lo dice el programa. */
const sinLlave = ({ texto }: BackupAuditState): Cabeza => ({
  titulo: 'Sin respaldo: esta compu no es de un despacho',
  texto: texto ?? '',
  detalle: 'Sin respaldo',
});

const noPaso = (una: boolean, yaNoEsta: boolean): Cabeza => ({
  titulo: una ? 'El respaldo de tu auditoría no pasó la prueba' : 'Un respaldo no pasó la prueba',
  texto: `Al probarlo, el último que se guardó ${yaNoEsta ? 'ya no estaba en su carpeta' : 'no se pudo leer o no regresó igual'}. Pica “Respaldar ahora” para guardar uno nuevo y vuelve a probarlo.`,
  detalle: 'No pasó la prueba',
});

const masNuevo = <Uno extends { fecha: string }>(unos: readonly (Uno | null | undefined)[]) =>
  unos
    .filter(uno => uno != null)
    .toSorted((uno, otro) => (uno.fecha < otro.fecha ? 1 : uno.fecha > otro.fecha ? -1 : 0))[0];

/** Lo que de todas se dice en un solo bloque. La que falló de verdad va antes que la que no se pudo hacer. */
export function juntas(pruebas: readonly BackupDrill[]): BackupDrill | null {
  const suyas = pruebas.filter(({ razon }) => razon !== 'prueba' && razon !== 'sin_respaldo');
  const mala = suyas.find(({ ok, sin_probar }) => !ok && !sin_probar) ?? suyas.find(una => !una.ok);
  const nueva = masNuevo(suyas);
  if (mala || !nueva) return mala ?? null;
  const suma = (de: (una: BackupDrill) => number | undefined) =>
    suyas.reduce((van, una) => van + (de(una) ?? 0), 0);
  return {
    ...nueva,
    archivos: suma(una => una.archivos),
    despues: {
      cambiaron: suma(una => una.despues?.cambiaron),
      nuevos: suma(una => una.despues?.nuevos),
    },
  };
}

const MEDIO_DIA = 12 * 3_600_000;

/** La última vez que se probaron, como se dijo al acabar: todas juntas. */
function laUltimaVez(pruebas: readonly (BackupDrill | null)[]): BackupDrill | null {
  const hechas = pruebas.filter(una => una !== null);
  const acabo = momento(masNuevo(hechas)?.fecha);
  // Por su día no: a media tarde ya es otro para sus fechas, que van en UTC.
  return juntas(hechas.filter(una => acabo - momento(una.fecha) < MEDIO_DIA));
}

export function vista(
  lista: readonly (BackupAuditState | null)[] | null,
  { ahora = Date.now(), prefs = {}, simulacro = null }: ComoSeVe = {},
): BackupView {
  const suyas = (lista ?? []).flatMap(una => (una && una.estado !== 'prueba' ? [una] : []));
  if (suyas.length === 0) return SIN_AUDITORIAS;
  const pruebas = suyas.map(pruebaVigente);
  const fallan = suyas.map((una, i) => Boolean(una.ultimo) && noPasa(pruebas[i], una.ultimo));
  const peor = elPeor(suyas) ?? suyas[0]!;
  const pideDestino = suyas.some(una => una.estado === 'falta' && una.razon === 'sin_onedrive');
  const nuevo = masNuevo(suyas.map(una => una.ultimo));
  const elegido = Boolean(prefs.destino) && !pideDestino;
  const nombre = prefs.destino ? 'la carpeta que elegiste' : nombreOneDrive(nuevo?.donde);
  const donde = nuevo?.destino ? { nombre, ruta: nuevo.destino } : null;

  const roja = fallan.indexOf(true);
  const deAhora = simulacro && Boolean(nuevo) && noPasa(simulacro, nuevo);
  const falla = peor.estado !== 'falta' && (roja >= 0 || Boolean(deAhora));
  const una = suyas.length === 1;
  const deNadie = suyas.find(({ razon }) => razon === SIN_DESPACHO);
  const normal = deNadie
    ? sinLlave(deNadie)
    : pideDestino
      ? SIN_DONDE
      : cabeza(peor, suyas, nuevo, { donde, elegido: Boolean(prefs.destino) }, ahora);
  const suya = falla ? noPaso(una, pruebas[roja]?.razon === 'sin_respaldo') : normal;
  // Que las demás pasaran no tapa a la que no.
  const dicha = simulacro?.ok && roja >= 0 ? null : simulacro;
  return {
    ...suya,
    tono: falla ? 'rojo' : (TONOS[peor.estado] ?? 'amarillo'),
    chip: falla ? 'No pasó' : chipDe(peor.estado),
    auditorias: suyas.map((suya, i) => suRenglon(suya, fallan[i]!, ahora)),
    pideDestino,
    sinDespacho: deNadie !== undefined,
    donde,
    elegido,
    simulacro: textoSimulacro(dicha ?? pruebas[roja] ?? laUltimaVez(pruebas), ahora),
    puedeProbar: suyas.some(({ razon, ultimo }) => ultimo && razon !== SIN_CARPETA),
    diagnostico:
      !pideDestino && !deNadie && peor.estado === 'falta' && peor.razon !== SIN_CARPETA
        ? {
            falla: suya.texto,
            motivo: RAZONES[peor.razon ?? ''] ?? 'no se pudo respaldar',
            codigo: peor.detalle ?? null,
          }
        : null,
  };
}

/** Las que nunca se han respaldado, en una compu que quizá no tenga dónde: hay que preguntarlo. */
export const porRevisarDonde = (
  lista: readonly (BackupAuditState | null)[],
  { destino, onedrive }: DestinoDelRespaldo,
): string[] =>
  destino || onedrive
    ? []
    : lista.flatMap(una => (una?.estado === 'nunca' && una.trabajo ? [una.trabajo] : []));

/** De la que no se puede leer, el programa sólo sabe cómo quedó la última vez. */
export const sinCarpeta = ({ empresa, trabajo, ultimo }: BackupAuditState): BackupAuditState => ({
  empresa,
  trabajo,
  ultimo,
  estado: 'falta',
  razon: SIN_CARPETA,
  texto: `“${empresa}” no se está respaldando porque no se puede leer su carpeta: revísala en tu lista de auditorías.`,
});

/** Como las deja el programa después de intentarlo. */
export const conSinDonde = (
  lista: readonly (BackupAuditState | null)[],
  sinDonde: readonly string[],
): (BackupAuditState | null)[] =>
  lista.map(una =>
    una?.estado === 'nunca' && sinDonde.includes(una.trabajo ?? '')
      ? { ...una, estado: 'falta', razon: 'sin_onedrive', texto: SIN_ONEDRIVE }
      : una,
  );
