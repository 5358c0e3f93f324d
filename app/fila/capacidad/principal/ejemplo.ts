// Lo que puede hacer un equipo inventado: le alcanza para sus tres auditorías, o no para una.

import type { Respuestas } from '../../../cimientos/puente/comun/tabla.ts';
import type { capacidad } from '../comun/puente.ts';
import type { AuditoriaQueFalta, CapacityAnswer, GrupoDePapeles } from '../comun/registros.ts';
import { vistaCapacidad } from '../comun/vista.ts';

export const COMERCIAL = '/ejemplo/Comercial Muestra';

const mes = (cual: string, se_usan: number) => ({
  mes: cual,
  caben: 380,
  se_usan,
  caben_papeles: 340,
  se_usan_papeles: se_usan,
});

const dosDeAqui = (suFinal: Partial<GrupoDePapeles>): AuditoriaQueFalta[] => [
  {
    empresa: 'Distribuidora Ejemplo',
    ejercicio: 2026,
    mia: true,
    revisiones: { papeles: 46, minutos: 22, medido: true },
    grupos: [
      {
        visita: 'preliminar',
        corridas: 18,
        hasta: '2027-01-12',
        hasta_que: 'visita_final',
        alcanza: true,
        termina: '2026-10-19',
        espera: 2,
      },
      {
        visita: 'final',
        corridas: 28,
        desde: '2027-01-12',
        hasta: '2027-04-20',
        hasta_que: 'informe',
        alcanza: true,
        termina: '2027-01-20',
      },
    ],
  },
  {
    empresa: 'Comercial Muestra',
    ejercicio: 2026,
    mia: true,
    trabajo: COMERCIAL,
    grupos: [
      {
        visita: 'final',
        corridas: 31,
        por_instruir: 1,
        hasta: '2027-04-10',
        hasta_que: 'asamblea',
        ...suFinal,
      },
    ],
  },
];

const ALCANZA: CapacityAnswer = {
  hoy: '2026-10-05',
  papeles_por_semana: 83,
  personas: [
    { nombre: 'Laura Medina', yo: true, plan_nombre: 'Ultra', medido: true, hace_papeles: true },
    { nombre: 'Ana Solís', plan_nombre: 'Pro' },
    { nombre: 'Julián Ortega', plan_nombre: 'Pro' },
  ],
  auditorias: [
    ...dosDeAqui({ desde: '2027-02-15', alcanza: true, termina: '2027-02-24' }),
    {
      empresa: 'Servicios Modelo',
      ejercicio: 2026,
      grupos: [{ visita: 'preliminar', corridas: 12, termina: '2026-10-26' }],
    },
  ],
  meses: [
    mes('2026-10', 30),
    mes('2026-11', 0),
    mes('2026-12', 0),
    mes('2027-01', 28),
    mes('2027-02', 31),
    mes('2027-03', 0),
  ],
  faltas: [],
  estimado: true,
};

/** La final de Comercial Muestra empieza cinco días antes de su fecha. */
const FALTA: CapacityAnswer = {
  ...ALCANZA,
  auditorias: [
    ...dosDeAqui({ desde: '2027-04-05', alcanza: false, falta_papeles: 9 }),
    ...ALCANZA.auditorias!.slice(2),
  ],
  faltas: [
    {
      empresa: 'Comercial Muestra',
      ejercicio: 2026,
      mia: true,
      visita: 'final',
      para: 'asamblea',
      fecha: '2027-04-10',
      falta_papeles: 9,
      opciones: [
        { que: 'otra_persona', papeles_por_semana: 80, cuantas: 1 },
        {
          que: 'subir_plan',
          persona: 'Ana Solís',
          de: 'Pro',
          a: 'Ultra',
          papeles_por_semana: 75,
          alcanza: true,
        },
        { que: 'las_que_revisan', papeles_por_semana: 16 },
        { que: 'fecha_de_ley', fundamento: 'LGSM, arts. 172, 173 y 181' },
        { que: 'a_mano', papeles: 9 },
      ],
    },
  ],
};

/** Con lo que se aparta de lo que cabe, y con otro plan desde hace unos días. */
const APARTA: CapacityAnswer = {
  ...ALCANZA,
  cambio_de_limites: {
    texto:
      'Tu plan ahora es Ultra: lo que cabe se cuenta sólo con lo medido desde el 2 de octubre de 2026.',
  },
  rutina: {
    texto: 'Se aparta lo que se lleva: cerca de 2 % de la semana cada vez, 5 a la semana.',
    por_vuelta: 2,
  },
  preparaciones: [{ empresa: 'Industrias Prueba', medida: true, minutos: 420 }],
};

export const CAPACIDAD = { alcanza: ALCANZA, falta: FALTA, aparta: APARTA } as const;

/** Lo que una escena puede cambiar. */
export const foto = { como: 'alcanza' as keyof typeof CAPACIDAD };

export const ejemplo: Respuestas<typeof capacidad> = {
  capacidad: () => vistaCapacidad(CAPACIDAD[foto.como]),
};
