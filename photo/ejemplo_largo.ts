// Lo largo que puede traer una auditoría: un texto que no cabe en su tarjeta, y tantos pendientes que van por rubro.
import type { Avance } from '../app/cimientos/panel/comun/avance.ts';
import { pendientesDelEjercicio } from '../app/dudas/pendientes/comun/leer.ts';
import { PANEL } from './ejemplo_panel.ts';

/** No cabe en los cuatro renglones que enseña una tarjeta. */
export const LARGO =
  'La fecha límite del memo de continuidad y de la estrategia cambia por lo que se contestó en el pendiente, y la carta compromiso de fechas que guarda el equipo pone las cédulas fiscales auditadas a más tardar a finales de enero, con la información del cierre a mediados de ese mes; se pone la que corresponde en los dos lugares y se deja dicho de dónde salió cada una.';

const TITULOS = [
  '¿Hay contrato o garantía?',
  '¿Quién autorizó el ajuste y con qué soporte?',
  '¿Se reclasifica o se deja así, con su nota?',
  '¿Se provisiona al cierre o se revela?',
];

const RUBROS = [
  { clave: '500', nombre: 'Efectivo en caja y bancos' },
  { clave: '1500', nombre: 'Cuentas por cobrar' },
  { clave: '5000', nombre: 'Cuentas por pagar' },
];
const DE_BANCOS = 'Revisión de bancos';

/** El primero corrige la confirmación con su respuesta. */
export const AVANCE_DE_DOCE: Avance = {
  ...PANEL.avance!,
  rubros: RUBROS,
  papeles: [
    ...RUBROS.map(({ clave }) => ({
      rubro: clave,
      nombre: DE_BANCOS,
      estado: 'pendiente' as const,
    })),
    {
      rubro: '1500',
      estado: 'por_corregir',
      corrida: 'foto-al',
      nombre: 'Confirmación de saldos de clientes y de proveedores del ejercicio',
      corregir: [{ n: 1, que: 'El saldo garantizado va aparte.', pendientes: ['P1'] }],
    },
  ],
};

/** Doce, cuatro de cada rubro: uno detiene trabajo y otros dos pasan la materialidad. */
export const DOCE = pendientesDelEjercicio(
  {
    pendientes: Array.from({ length: 12 }, (_, i) => ({
      id: `P${i + 1}`,
      ejercicio: '2026',
      estado: 'abierta',
      titulo: TITULOS[i % 4],
      papel: DE_BANCOS,
      rubro: RUBROS[i % 3]!.clave,
      materialidad: i < 3 ? 'global' : 'menor',
      monto: 90_000 * (i + 1),
      a_quien: 'el encargado',
      observado: 'Un saldo sin movimiento en más de un año.',
      fundamento: {
        cita: 'NIA 500, ¶6',
        verificado: true,
        por_que: 'La evidencia tiene que ser suficiente y adecuada.',
      },
      ...(i === 0 && { recomendacion: LARGO }),
    })),
  },
  ...(['2026', new Map(), AVANCE_DE_DOCE] as const),
)!;
