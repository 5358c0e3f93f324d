// Preparar una auditoría, a la manera del suplente: no lee nada; deja un alcance chico de ejemplo para que
// se pueda pedir un papel.
import { anotar, type Paso } from './paso.ts';

const ALCANCE = {
  rubros: [
    { clave: '500', nombre: 'Efectivo en caja y bancos' },
    { clave: '510', nombre: 'Clientes' },
  ],
  papeles: [
    { rubro: '500', nombre: 'Arqueo de caja' },
    { rubro: '500', nombre: 'Conciliación bancaria' },
    { rubro: '510', nombre: 'Antigüedad de saldos' },
  ],
};

export const preparar = (): readonly Paso[] => [
  {
    ...anotar('avance', 'alcance', { entrada: ALCANCE }),
    nota: 'Dejo un alcance de ejemplo.',
  },
  anotar('avance', 'preparacion', { opciones: { estado: 'lista' } }),
  {
    dice: 'Dejé dos rubros con tres papeles de ejemplo. Soy el asistente suplente: no revisé tus carpetas ni el legajo. Pide uno desde su rubro, en “Rubros”.',
  },
];
