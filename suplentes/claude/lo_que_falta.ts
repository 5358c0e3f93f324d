// Lo que le falta a un papel, a la manera del suplente: no abre ninguna carpeta. Lo que se le pide al cliente sí queda en
// su lista, si no estaba.
import { readFileSync } from 'node:fs';
import { join } from 'node:path';
import { conMayuscula } from '../../app/cimientos/texto/comun/fecha.ts';
import { AUDITORIA } from './ambiente.ts';
import { raices } from './palabras.ts';
import { anotar, type Paso } from './paso.ts';

/** Más de la mitad de sus palabras. */
function seParecen(una: string, otra: string): boolean {
  const [suyas, deLaOtra] = [new Set(raices(una)), new Set(raices(otra))];
  return [...suyas].filter(raiz => deLaOtra.has(raiz)).length * 2 > suyas.size;
}

function yaSePide(ano: string, que: string): boolean {
  try {
    const ruta = join(AUDITORIA, '_control', 'solicitudes.json');
    const { ejercicios } = JSON.parse(readFileSync(ruta, 'utf8'));
    const suyas: { pide: string; estado?: string }[] = ejercicios[ano].solicitudes;
    return suyas.some(({ pide, estado }) => estado !== 'recibida' && seParecen(que, pide));
  } catch {
    return false;
  }
}

/** `falta`, como lo dice la nota del papel: «Falta la confirmación del banco.» */
export function pedirleAlCliente(ano: string, falta: string): readonly Paso[] {
  const que = conMayuscula(falta.replace(/^Faltan?\s+/i, '').replace(/\.$/, ''));
  if (yaSePide(ano, que)) return [{ dice: `Ya estaba en lo que se le pide: ${que}.` }];
  const entrada = [{ area: 'Por pedir', pide: que }];
  return [
    anotar('solicitudes', 'pedir', { entrada }),
    {
      dice: `Ya está en el correo de la semana: ${que}. Soy el asistente suplente: no revisé si ya llegó.`,
    },
  ];
}

export const NO_LO_BUSQUE: readonly Paso[] = [
  { dice: 'Soy el asistente suplente: no abrí las carpetas, y sigue esperando lo mismo.' },
];

export const NO_SE_INSTRUIR: readonly Paso[] = [
  { dice: 'Soy el asistente suplente: no sé escribir instructivos, y sigue por instruir.' },
];
