// Lo que contestaría el calendario de una empresa inventada donde una persona decide todo.
import { conMayuscula } from '../../../cimientos/texto/comun/fecha.ts';

const IMPIDE =
  'falta que el socio que firma decida si la auditoría se puede hacer: el dueño decide todo y casi no hay controles (NIA 330, párrafo A18)';

export const ejemplo = () => ({
  situacion: 'por_decidir',
  texto: `${conMayuscula(IMPIDE)}.`,
  impide: IMPIDE,
  propuesta: {
    senales: [
      { texto: 'El dueño firma los cheques y captura las pólizas.', fuente: 'la plática con él' },
      { texto: 'Nadie más revisa la caja.', fuente: 'el recorrido de ingresos' },
    ],
    a_favor: 'Todo se vende con factura y se cobra por transferencia.',
    recomienda: 'sustantivo',
    fecha: '2026-10-05T16:00:00.000Z',
    por_que: 'Cada venta y cada pago se puede ver en su documento.',
  },
  decision: null,
  salidas: [
    {
      clave: 'sustantivo',
      titulo: 'Se puede, con un enfoque sólo sustantivo',
      cita: 'NIA 330, párrafos 18 y A18',
    },
    {
      clave: 'salvedad',
      titulo: 'Se acepta, con una salvedad prevista',
      cita: 'NIA 705 (Revisada), párrafo 7, inciso b',
    },
    { clave: 'no_aceptar', titulo: 'No se acepta el encargo', cita: 'NIA 210, párrafos 7 y 8' },
  ],
  firma: { persona_id: 'p1', nombre: 'Jorge Medina' },
  frena_pruebas: false,
  huella: '5b6b86e80ad79de6aaa6398c4ae701b7',
});
