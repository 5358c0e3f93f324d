// Lo que puede hacer un equipo inventado: dos auditorías a tiempo y una que no.

import type { Respuestas } from '../../../cimientos/puente/comun/tabla.ts';
import type { capacidad } from '../comun/puente.ts';
import type { CapacityAnswer } from '../comun/registros.ts';
import { vistaCapacidad } from '../comun/vista.ts';

const A_TIEMPO = { hasta_que: 'visita_final', alcanza: true };

export const CAPACIDAD: CapacityAnswer = {
  hoy: '2026-10-05',
  papeles_por_semana: 83,
  personas: [
    { nombre: 'Ana Ruiz', yo: true, plan_nombre: 'Ultra', medido: true, hace_papeles: true },
    { nombre: 'Luis Vega', plan_nombre: 'Pro' },
  ],
  auditorias: [
    {
      ...{ empresa: 'Distribuidora Ejemplo', ejercicio: 2026, mia: true },
      revisiones: { papeles: 46, minutos: 22, medido: true },
      grupos: [
        {
          ...{ visita: 'preliminar', corridas: 18, hasta: '2027-01-12', termina: '2026-10-19' },
          ...{ ...A_TIEMPO, espera: 2 },
        },
        {
          ...{ visita: 'final', corridas: 28, desde: '2027-01-12', hasta: '2027-04-20' },
          ...{ ...A_TIEMPO, hasta_que: 'informe', termina: '2027-01-20' },
        },
      ],
    },
    {
      ...{ empresa: 'Comercial Muestra', ejercicio: 2026, mia: true },
      grupos: [
        {
          ...{ visita: 'final', corridas: 31, hasta: '2026-10-12', hasta_que: 'informe' },
          ...{ alcanza: false, falta_papeles: 9, por_instruir: 1 },
        },
      ],
    },
  ],
  meses: [
    { mes: '2026-10', caben: 380, se_usan: 54, caben_papeles: 340, se_usan_papeles: 54 },
    { mes: '2026-11', caben: 380, se_usan: 0, caben_papeles: 340, se_usan_papeles: 0 },
  ],
  faltas: [
    {
      ...{ empresa: 'Comercial Muestra', ejercicio: 2026, mia: true, visita: 'final' },
      ...{ para: 'informe', fecha: '2026-10-12', falta_papeles: 9 },
      opciones: [
        {
          ...{ que: 'subir_plan', persona: 'Luis Vega', de: 'Pro', a: 'Ultra' },
          ...{ papeles_por_semana: 76, alcanza: true },
        },
        { que: 'mover_fecha', cual: 'informe', a: '2026-10-16' },
        { que: 'a_mano', papeles: 9 },
      ],
    },
  ],
  estimado: true,
};

export const ejemplo: Respuestas<typeof capacidad> = { capacidad: () => vistaCapacidad(CAPACIDAD) };
