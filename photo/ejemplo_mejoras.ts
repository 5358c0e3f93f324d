// Mejoras inventadas: una de cada nivel, que entró sola, y lo que una persona pidió o arregló a mano.
import { todas } from '../app/papeles/mejoras/comun/leer.ts';

const de = (rubro: string, papel: string) => ({ rubro, papel });
const BANCOS = de('500', 'Conciliación bancaria');
const COMENTARIOS = [
  {
    ...{ id: 'M1', fecha: '2026-09-28T16:10:00Z', quien: 'Ana Ruiz', ya: true, ...BANCOS },
    texto: 'Pon la fecha del estado de cuenta junto a cada saldo.',
  },
  {
    ...{ id: 'M2', fecha: '2026-10-02T18:00:00Z', quien: 'Ana Ruiz', via: 'mejorado', ...BANCOS },
    texto: 'Ya lo mejoré yo: “Conciliación bancaria revisada”',
  },
  {
    ...{ id: 'M3', fecha: '2026-10-05T17:30:00Z', quien: 'El asistente revisor' },
    ...{ via: 'revision', causa: 'instructivo', nivel: 'fondo' },
    ...de('510', 'Cédula sumaria de clientes'),
    texto: 'No se cruzaron los cobros posteriores con el estado de cuenta.',
    regla: 'Cruzar cada cobro posterior con el estado de cuenta del mes siguiente.',
  },
  {
    ...{ id: 'M4', fecha: '2026-10-06T15:00:00Z', quien: 'Laura Campos' },
    ...de('530', 'Recálculo de la depreciación'),
    texto: 'Junta en un renglón lo que vale menos que la cifra trivial.',
  },
];

const RESULTADOS = [
  {
    ...{ id: 'M1', estado: 'papel', destinos: ['entrega', 'empresa'], nivel: 'forma', forma: true },
    ...{ entro: true, foto: 'tmp/fecha.png', porque: 'Así se ve de qué corte es cada saldo.' },
    nota: 'Cada saldo trae la fecha de su estado de cuenta.',
  },
  { id: 'M2', estado: 'instructivo_paso', destinos: ['empresa', 'instructivo'], instructivo: true },
  {
    ...{
      id: 'M3',
      estado: 'instructivo_paso',
      destinos: ['instructivo'],
      entro: true,
      empresas: 3,
    },
    nota: 'Los cobros posteriores se cruzan con el estado de cuenta del mes siguiente.',
    porque: 'Sin el cruce, un cobro inventado pasaba como bueno.',
    evidencia: 'Estado de cuenta enero.pdf, página 2',
  },
  {
    ...{ id: 'M4', estado: 'al_socio', nivel: 'juicio', pendiente: 'P3' },
    nota: 'Cambia qué tanto se revisa.',
  },
];

export const MEJORAS = todas(
  [
    ...COMENTARIOS.map(uno => ({ tipo: 'comentario', ...uno })),
    ...RESULTADOS.map(uno => ({ tipo: 'resultado', ...uno })),
    { tipo: 'comparacion', id: 'M2', total: 6 },
    { tipo: 'regla', id: 'M3', folio: 'C-012' },
    ...['M1', 'M2', 'M3'].map(id => ({ tipo: 'version', id })),
  ]
    .map(renglon => JSON.stringify(renglon))
    .join('\n'),
);
