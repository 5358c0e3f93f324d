// Lo que se enseña en las fotos: una decisión en cada estado, y el rastro que dejan en la compu que lleva la auditoría.
import type { Decision, DecisionList, DelRastro } from './registros.ts';

/**
 * These are milliseconds; ejemplo counts with them directly, while ejemploRastro multiplies its
 * minutes by MINUTO.
 */
const MINUTO = 60_000;
const DIA = 86_400_000;
const SOCIA = 'Laura Medina';
const LA_DE_ANA = 'la compu de Ana Solís';
const LA_DE_JULIAN = 'la compu de Julián Ortega';

/** Las mismas que la lista del despacho de ejemplo. */
const SERVICIOS = {
  empresa: 'c'.repeat(32),
  compu: '1'.repeat(32),
  auditoria: 'Servicios Modelo',
  ejercicio: '2026',
};
/**
 * Company and computer both differ from SERVICIOS, so decisions from the two audits can't be taken
 * for the same subject.
 */
const PRUEBA = {
  empresa: 'd'.repeat(32),
  compu: '2'.repeat(32),
  auditoria: 'Empresa Prueba',
  ejercicio: '2026',
};

/**
 * Dates are counted back from ahora, so the wording stays the same whenever the pictures are
 * taken.
 */
export function ejemplo(ahora: number): DecisionList {
  const hace = (ms: number) => new Date(ahora - ms).toISOString();
  // Builds the title from the same name stored in objeto, so the text shown and the subject
  // compared cannot drift apart.
  const aprobar = (rubro: string, papel: string): Pick<Decision, 'tipo' | 'objeto' | 'titulo'> => ({
    tipo: 'aprobar',
    objeto: { rubro, papel },
    titulo: `Aprobar “${papel}”`,
  });
  // The first deadline subtracts a negative span: 4 minutes minus 7 days lands 7 days after the
  // decision. The two approvals in the same audit concern different papers, so the waiting one
  // does not supersede the expired one.
  return {
    decisiones: [
      {
        id: 'a'.repeat(32),
        ...SERVICIOS,
        ...aprobar('500', 'Arqueo de caja'),
        estado: 'por_aplicar',
        en_linea: false,
        quien: LA_DE_JULIAN,
        decidida: hace(4 * MINUTO),
        vence: hace(4 * MINUTO - 7 * DIA),
      },
      {
        id: 'b'.repeat(32),
        ...PRUEBA,
        ...aprobar('500', 'Revisión de bancos'),
        estado: 'aplicada',
        decidida: hace(52 * MINUTO),
        resultado: { estado: 'aplicada', texto: `Se aplicó en ${LA_DE_ANA} hace 51 min.` },
      },
      {
        id: 'c'.repeat(32),
        ...PRUEBA,
        tipo: 'asi_pendiente',
        objeto: { pendiente: 'P7' },
        titulo: '“Así” en P7: ¿Por qué sigue abierta la partida en conciliación de noviembre?',
        estado: 'no_aplicada',
        decidida: hace(130 * MINUTO),
        resultado: {
          estado: 'no_aplicada',
          clase: 'cambio',
          por_que: 'No se aplicó: cambió. Alguien ya lo contestó: la rutina lo aplica.',
        },
      },
      {
        id: 'd'.repeat(32),
        ...SERVICIOS,
        ...aprobar('2000', 'Confirmaciones de proveedores'),
        estado: 'vencida',
        quien: LA_DE_JULIAN,
        decidida: hace(8 * DIA),
      },
    ],
  };
}

/**
 * Reuses the ids and subjects of the applied and rejected decisions above, now seen from the
 * computer that received them.
 */
export function ejemploRastro(ahora: number): DelRastro[] {
  // Takes minutes, unlike the helper of the same name in ejemplo, which takes milliseconds.
  const hace = (minutos: number) => new Date(ahora - minutos * MINUTO).toISOString();
  const quien = { nombre: SOCIA, papel: 'socio' } as const;
  // The rejected entry has no aplicada, so its displayed time rests on fecha.
  return [
    {
      id: 'b'.repeat(32),
      tipo: 'aprobar',
      quien,
      resultado: 'aplicada',
      objeto: { rubro: '500', papel: 'Revisión de bancos' },
      fecha: hace(6),
      aplicada: hace(5),
    },
    {
      id: 'c'.repeat(32),
      tipo: 'asi_pendiente',
      quien,
      resultado: 'no_aplicada',
      objeto: { pendiente: 'P7' },
      clase: 'cambio',
      fecha: hace(128),
      por_que: 'No se aplicó: cambió. Alguien ya lo contestó: la rutina lo aplica.',
    },
  ];
}
