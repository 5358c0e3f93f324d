// Preparar una auditoría, a la manera del suplente: no lee nada; deja un alcance chico de ejemplo para que
// se pueda pedir un papel.
import { join } from 'node:path';
import type { Paso } from './paso.ts';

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

/** `plugin` es su carpeta. */
export function preparar(plugin: string): readonly Paso[] {
  const avance = `python3 "${join(plugin, 'programas', 'avance.py')}"`;
  return [
    {
      usa: 'Bash',
      con: {
        command: `${avance} alcance --desde - <<'ALCANCE' && ${avance} preparacion --estado lista
${JSON.stringify(ALCANCE)}
ALCANCE`,
      },
      nota: 'Dejo un alcance de ejemplo.',
    },
    {
      dice: 'Dejé dos rubros con tres papeles de ejemplo. Soy el asistente suplente: no revisé tus carpetas ni el legajo. Pide uno desde su rubro, en “Rubros”.',
    },
  ];
}
