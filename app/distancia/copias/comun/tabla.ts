// La tabla del despacho, de lo que se bajó de la nube. No pregunta nada ni mira el reloj: se rehace cada minuto.
import { plural, SIN_ACCESO } from '../../../cimientos/nube/comun/palabras.ts';
import { conMinuscula } from '../../../cimientos/texto/comun/fecha.ts';
import { filaDe } from './fila.ts';
import { juntar } from './juntar.ts';
import { conEjercicio, nombreDe, quienLleva } from './nombres.ts';
import type { CopiesTable, CopyListing, NoCopyRow, QuienMiraLaTabla } from './registros.ts';
import { versionMenor } from './version.ts';

/** La lista de quien todavía no baja nada. */
export const VACIA: CopyListing = { copia: true, vistas: [], sin_copia: [] };

export const TODAS_LAS_AUDITORIAS = 'Todas las auditorías';
export const TUS_AUDITORIAS = 'Tus auditorías';
export const SOLO_LAS_TUYAS =
  'Ves sólo las tuyas, y cada una dice por qué. El titular y los socios ven todas.';
export const SIN_COPIA_EN_LA_NUBE =
  'La nube no tiene su copia. La manda su compu, con Varemo abierto.';
const DE_ANTES = 'Su compu tiene una versión de antes: en cuanto se ponga al día, manda su copia.';

export const NO_SE_TRAJERON = 'No se pudieron traer las copias';
const NOTA_CERTIFICADOS = `${NO_SE_TRAJERON}: tu Python no reconoce el certificado de la nube de tu despacho (no es tu internet). Revisa que la fecha y la hora de tu compu estén bien; si lo están, manda el diagnóstico.`;
const NOTA_SIN_RED = `${NO_SE_TRAJERON}: la nube no contesta. Revisa tu internet y vuelve a revisar.`;
const NOTA_NO_PUEDE =
  'Las copias de las auditorías las ven el titular y los socios, todas, y cada encargado, las que lleva. Tú trabajas las de tu compu; si tu encargado te asigna un papel de otra, aquí la ves. Si te toca llevar alguna, pídele al titular el papel de encargado.';
const NOTA_SIN_SERVICIO =
  'La nube del despacho todavía no trae la copia para el socio: hay que ponerla al día.';
const LA_PRENDE =
  'La copia para el socio está apagada. Préndela en Tu cuenta: vale para todas las compus y las auditorías nuevas del despacho.';
const PIDE_QUE_LA_PRENDAN =
  'La copia para el socio está apagada. Pídele al titular que la prenda: es una sola vez, en Tu cuenta, y vale para todas las compus del despacho.';
const TODAVIA_NINGUNA =
  'Todavía no tienes ninguna. Aquí salen las que firmas, las que llevas como encargado o en tu compu, las que repartes, la que revisas y las de tus equipos, en cuanto su compu mande su copia. Si llevas otra como encargado, pídele al titular o a un socio que te la ponga; si te toca ver otra, pídele al titular que te sume a su equipo.';

const sinFilas = (
  estado: CopiesTable['estado'],
  nota: string,
  mas: Partial<CopiesTable> = {},
): CopiesTable => ({ estado, nota, filas: [], sin: [], ...mas });

function porQueNoSeTrajeron(error: string | undefined): string {
  if (!error) return `${NO_SE_TRAJERON}.`;
  // Una falla que ya lo dice no se repite.
  return error.startsWith(NO_SE_TRAJERON) ? error : `${NO_SE_TRAJERON}: ${conMinuscula(error)}`;
}

/** Por qué no hay nada que enseñar; null si hay. */
function loQueFalla(
  r: CopyListing | null | undefined,
  quien: QuienMiraLaTabla,
): CopiesTable | null {
  if (r?.sin_acceso) return sinFilas('no_puede', r.error || SIN_ACCESO);
  if (!r || (r.error && !r.vistas))
    return sinFilas('error', porQueNoSeTrajeron(r?.error), {
      diagnostico: true,
      ...(r?.sinLinux && { preparar: true }),
    });
  const sinNada = r.sin_red === true && !r.vistas?.length;
  const apagada = quien.copiaApagada === true;
  if (sinNada && (r.certificados || !apagada)) {
    const nota = r.certificados ? NOTA_CERTIFICADOS : NOTA_SIN_RED;
    return sinFilas('error', nota, { diagnostico: true });
  }
  if (r.no_puede) return sinFilas('no_puede', NOTA_NO_PUEDE);
  if (r.sin_servicio) return sinFilas('sin_servicio', NOTA_SIN_SERVICIO);
  if (r.copia === false || sinNada) {
    const prende = quien.prende === true;
    return sinFilas('apagada', prende ? LA_PRENDE : PIDE_QUE_LA_PRENDAN, { prende });
  }
  return null;
}

function notaDe(
  { sin_red, certificados, error, todas, viene }: CopyListing,
  hay: boolean,
): string | null {
  if (viene) return 'Trayendo lo de hoy: mientras, esto es lo que se bajó antes.';
  if (!sin_red) return todas === false && hay ? SOLO_LAS_TUYAS : null;
  if (certificados)
    return 'Tu Python no reconoce el certificado de la nube: esto es lo que se bajó antes.';
  return error ? 'La nube no contesta: esto es lo que se bajó antes.' : null;
}

export function paraTabla(
  r: CopyListing | null | undefined,
  ahora: number,
  quien: QuienMiraLaTabla = {},
): CopiesTable {
  const falla = loQueFalla(r, quien);
  if (falla || !r) return falla!;
  // La que no se pudo abrir no trae su nombre.
  const vistas = (r.vistas ?? []).map(una => {
    const nombre = una.nombre || quien.nombres?.[una.empresa];
    return nombre ? { ...una, nombre } : una;
  });
  const filas = juntar(vistas).map(grupo => filaDe(grupo, r, ahora, quien));
  const sin = (r.sin_copia ?? []).map((una): NoCopyRow => {
    const nombre = una.nombre || quien.nombres?.[una.empresa];
    return {
      titulo: conEjercicio(nombreDe({ nombre }), una.ejercicio),
      lleva: `La lleva ${quienLleva(una)}`,
      nota: versionMenor(una.version_app) ? DE_ANTES : SIN_COPIA_EN_LA_NUBE,
    };
  });
  const soloLasSuyas = r.todas === false;
  return {
    estado: 'ok',
    nota: notaDe(r, filas.length + sin.length > 0),
    filas,
    sin,
    sinRed: r.sin_red === true || r.viene === true,
    titulo: soloLasSuyas ? TUS_AUDITORIAS : TODAS_LAS_AUDITORIAS,
    ...(soloLasSuyas && { vacia: TODAVIA_NINGUNA }),
    resumen:
      filas.length === 0
        ? 'Ninguna copia todavía'
        : plural(filas.length, 'auditoría', 'auditorías'),
  };
}
