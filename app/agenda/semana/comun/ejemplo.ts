// Auditorías inventadas para las fotos, como vendrían de verdad: casi ninguna pide algo urgente.
import { hoyIso } from '../../../cimientos/texto/comun/fecha.ts';
import { comoBloque } from './leer.ts';
import type { WeekAudit, Yo } from './registros.ts';

const GIROS = [
  'Abarrotes',
  'Autopartes',
  'Ferretera',
  'Arrendadora',
  'Transportes',
  'Papelera',
  'Clínica',
  'Hotelera',
  'Agrícola',
  'Constructora',
];
const NOMBRES = [
  'del Bajío',
  'Ejemplo',
  'Muestra',
  'del Pacífico',
  'La Espiga',
  'de la Sierra',
  'Puerta Norte',
  'Santa Lucía',
  'Valle Verde',
  'del Istmo',
];
const PAPELES = [
  'Confirmación de clientes',
  'Inventarios',
  'Bancos',
  'Nóminas',
  'Impuestos por pagar',
];

/** Lo que pide cada una de las primeras diez. */
function unCaso(i: number, en: (dias: number) => string): object | null {
  const vence = (clave: string, titulo: string, dias: number, socio = false) => ({
    clave,
    titulo,
    fecha: en(dias),
    socio,
  });
  const casos: Record<number, object> = {
    0: {
      firma: {
        informe: en(2),
        n_impide: 3,
        impide: ['Falta firmar la carta de encargo', 'ISR diferido sin conciliar'],
      },
      diferencias: [{ id: 'C4', que: 'La estimación de cuentas incobrables' }],
      vence: [vence('informe', 'El informe', 2, true)],
    },
    1: {
      vence: [
        { ...vence('cliente_atrasado', 'Lo que el cliente no ha entregado', -4), cuantos: 6 },
        vence('legajo', 'El cierre del legajo', 5),
      ],
    },
    2: {
      firma: { socio: PAPELES.slice(0, 2) },
      decidir: [
        { para: 'socio', tipo: 'marcha', texto: 'Concluir si la empresa podrá seguir operando' },
      ],
    },
    3: { vence: [vence('independencia', 'La independencia del equipo', -1, true)] },
    4: {
      decidir: [
        {
          para: 'socio',
          tipo: 'autorizar',
          id: 'C7',
          texto: 'Dejar a su costo el inventario de lento movimiento',
        },
      ],
    },
    5: {
      firma: { dictamen: en(4) },
      vence: [vence('carta', 'La carta de encargo', 6, true)],
    },
    6: {
      firma: { revisar: PAPELES.slice(0, 4), n_revisar: 9 },
      decidir: [
        { para: 'encargado', tipo: 'materialidad', texto: 'Decidir la materialidad' },
        { para: 'encargado', tipo: 'pendiente', id: 'P12', texto: '¿Cuánto se va a recuperar?' },
      ],
      n_decidir: { encargado: 5 },
      vence: [vence('visita_final', 'La visita final', 1)],
    },
    7: {
      firma: { revisar: PAPELES.slice(4) },
      diferencias: [{ id: 'C2', que: 'El alcance de la toma física' }],
    },
  };
  return casos[i] ?? null;
}

function deLasDemas(i: number, en: (dias: number) => string): object {
  if (i === 16)
    return {
      firma: { revisar: ['Proveedores'] },
      vence: [{ clave: 'confirmaciones', titulo: 'Las confirmaciones', fecha: en(3) }],
    };
  if (i % 25 === 0)
    return {
      decidir: [
        { para: 'socio', tipo: 'auditable', texto: 'Decidir si la auditoría se puede hacer' },
      ],
    };
  if (i % 10 === 2) return { firma: { socio: [PAPELES[((i / 10) % 5) | 0]] } };
  if (i % 10 === 4) return { firma: { informe: en(30) } };
  if (i % 10 !== 7) return {};
  const entrega = { clave: 'cliente', titulo: 'Lo que entrega el cliente' };
  return { vence: [{ ...entrega, fecha: en(Math.floor(i / 10) % 7), cuantos: 1 + (i % 4) }] };
}

export function ejemplo(n = 100, hoy = new Date(), yo: Yo = { personaId: 'p1', nombre: null }) {
  const en = (dias: number) =>
    hoyIso(new Date(hoy.getFullYear(), hoy.getMonth(), hoy.getDate() + dias, 12));
  return Array.from({ length: n }, (_, i): WeekAudit => {
    const firma = i % 10 < 6;
    const clave = `ejemplo-${i}`;
    return {
      clave,
      local: false,
      vieja: null,
      titulo: `${GIROS[i % 10]} ${NOMBRES[(i + Math.floor(i / 10)) % 10]}, 2026`,
      porque: firma ? 'firma' : i % 10 < 9 ? 'lleva' : 'revision',
      semana: comoBloque({
        formato: 1,
        hoy: en(0),
        ejercicio: '2026',
        encargado: ['Ana Solís'],
        socio: { persona_id: firma ? yo.personaId : 'otro', nombre: firma ? yo.nombre : 'Otro' },
        ...(unCaso(i, en) ?? deLasDemas(i, en)),
      }),
      abrir: { empresa: clave, ejercicio: '2026', compu: 'c1' },
    };
  });
}
