// Las auditorías de un despacho grande, como las ve su socia un martes cualquiera.
import type {
  CopyEntry,
  CopyListing,
  CopySummary,
} from '../app/distancia/copias/comun/registros.ts';
import { CUARENTA, GENTE } from './despacho_grande.ts';

const MINUTO = 60_000;
/**
 * Milliseconds, like MINUTO, because both are added to `ahora` before a Date is made.
 */
const DIA = 86_400_000;

/**
 * In each entry the states add up to `papeles`, leaving `por_aprobar` out of the sum: 46 + 2 + 3 +
 * 1 + 29 + 3 = 84 in the first, 58 + 3 = 61 in the second. Keep that balance when changing a
 * number.
 */
const AVANCES: readonly CopySummary[] = [
  {
    avance: {
      papeles: 84,
      terminados: 46,
      en_curso: 2,
      por_corregir: 3,
      en_fila: 1,
      por_hacer: 29,
      esperan: 3,
      por_aprobar: 12,
    },
    te_espera: { riesgo_informe: 1, para_decidir: 4, autorizar: 2, contestar: 1, avisos: 2 },
    equipo: { iguales: 18, diferencias: 3, esperan_equipo: 6 },
  },
  {
    avance: { papeles: 61, terminados: 58, por_hacer: 3, por_aprobar: 1 },
    te_espera: { para_decidir: 1 },
  },
  { avance: { papeles: 72, terminados: 5, en_curso: 1, por_hacer: 66 }, te_espera: {} },
  {
    avance: { papeles: 40, terminados: 31, por_calificar: 1, por_hacer: 8 },
    te_espera: { no_termino: 1, calidad: { situacion: 'en_revision', revisor: 'p9' } },
  },
];
/**
 * Days counted from `ahora`: positive is still to come, and -3 is a date that passed three days
 * ago.
 */
const FECHAS = [
  ['Visita preliminar', 12],
  ['Entrega del informe a la Asamblea de accionistas', 41],
  ['Confirmaciones de clientes y proveedores', -3],
] as const;

/** Quince auditorías: dos que llevan varias compus, una que no se lee, una que se borra y una archivada. */
export function despachoGrande(ahora: number): CopyListing {
  const iso = (ms: number) => new Date(ahora + ms).toISOString();
  // Everything hangs on `n`, so the same number gives the same copy for a given `ahora`. The
  // remainders rotate people, progress and dates; with n = 5 the copy is 3 · 25 + 2 = 77 minutes
  // old and offline, since 5 % 3 is 2. `mas` replaces whole fields, so a `resumen` passed there
  // would drop the one built here.
  const copia = (n: number, mas: Partial<CopyEntry> = {}): CopyEntry => {
    const { huella, nombre } = CUARENTA[(n * 7) % CUARENTA.length]!;
    const [titulo, dias] = FECHAS[n % FECHAS.length]!;
    return {
      empresa: huella,
      ejercicio: '2026',
      compu: `c${n}`,
      porque: 'todas',
      persona: GENTE[n % GENTE.length]!.nombre,
      hora: iso(-(n * n * 3 + 2) * MINUTO),
      en_linea: n % 3 !== 2,
      version_app: '0.1.0',
      resumen: {
        empresa: nombre,
        ejercicio: '2026',
        ...AVANCES[n % AVANCES.length],
        fechas: [{ titulo, fecha: iso(dias * DIA).slice(0, 10) }],
      },
      ...mas,
    };
  };
  // Kept apart because the closed file adds `legajo` inside `resumen`, and that needs the summary
  // already built to spread it again.
  const cerrada = copia(13);
  return {
    copia: true,
    todas: true,
    ahora: iso(0),
    vistas: [
      ...Array.from({ length: 12 }, (_, n) => copia(n)),
      copia(0, { compu: 'c90', persona: GENTE[4]!.nombre, hora: iso(-9 * MINUTO) }),
      copia(12, {
        error: 'Su llave cambió y la nueva todavía no llega a esta compu: vuelve a entrar mañana.',
      }),
      { ...cerrada, cerrado: true, resumen: { ...cerrada.resumen, legajo: 'cerrado' } },
      copia(14, { se_borra: iso(6 * DIA).slice(0, 10), sin_socio: true }),
    ],
    sin_copia: [
      {
        empresa: CUARENTA[33]!.huella,
        ejercicio: '2026',
        nombre: CUARENTA[33]!.nombre,
        persona: 'Luis Mora',
        version_app: '0.0.3',
      },
    ],
  };
}
