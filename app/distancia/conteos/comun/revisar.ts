// Lo que escribe quien cuenta se revisa antes de anotarlo: lo que no se entiende contesta null, y no se guarda nada.
import { esRegistro } from '../../../cimientos/nucleo/comun/formas.ts';
import { DENOMINACIONES, PAPELITOS, piezas } from './caja.ts';
import { cifraEscrita } from './cifras.ts';
import type { CashTally, Papelito } from './registros.ts';

const CENTAVOS = 2;
const CONCEPTO = 160;
export const NOTA = 600;

/** Lo que se dice de lo que no se entiende, al escribirlo y al anotarlo. */
export const FALTA = {
  caja: 'Escribe qué caja es.',
  contado: 'Escribe lo que contaste, sólo con números.',
  descripcion: 'Escribe qué es lo que viste.',
  saldo: 'Escribe el saldo de la caja en libros, sólo con números.',
};

export const valido = {
  id: (valor: unknown): string | null =>
    /^t-[0-9a-f]{8}$/.test(String(valor)) ? String(valor) : null,

  cantidad: (valor: unknown): string | null => cifraEscrita(valor),

  importe: (valor: unknown): string | null => cifraEscrita(valor, CENTAVOS),

  entero(valor: unknown, desde: number, hasta: number): number | null {
    const dicho = Number(valor);
    return Number.isInteger(dicho) && dicho >= desde && dicho <= hasta ? dicho : null;
  },

  fecha(valor: unknown): string | null {
    const dicha = String(valor);
    if (!/^\d{4}-\d\d-\d\d$/.test(dicha)) return null;
    // El 31 de febrero no es un día.
    const dia = new Date(`${dicha}T12:00:00Z`);
    return dia.getTime() && dia.toISOString().startsWith(dicha) ? dicha : null;
  },

  /** En un renglón. */
  texto: (valor: unknown, largo: number): string =>
    sinControles(valor).replace(/\s+/g, ' ').trim().slice(0, largo),

  /** Con sus renglones. */
  nota: (valor: unknown, largo = NOTA): string =>
    sinControles(valor)
      .replace(/\r\n?/g, '\n')
      .replace(/\n{3,}/g, '\n\n')
      .trim()
      .slice(0, largo),
};

const sinControles = (valor: unknown) =>
  String(valor ?? '').replace(/[\x00-\x08\x0b\x0c\x0e-\x1f\x7f]/g, '');

function papelitos(dichos: unknown): Papelito[] | null {
  if (dichos === undefined) return [];
  if (!Array.isArray(dichos) || dichos.length > PAPELITOS) return null;
  const leidos = dichos.flatMap((uno: unknown): Papelito[] => {
    if (!esRegistro(uno)) return [];
    const concepto = valido.texto(uno.concepto, CONCEPTO);
    const importe = valido.importe(uno.importe);
    return concepto && importe !== null ? [{ concepto, importe }] : [];
  });
  return leidos.length === dichos.length ? leidos : null;
}

/** Lo que hay en una caja; si algo no se entiende, nada de eso se anota. */
export function conteoDeArqueo(dicho: unknown): CashTally | null {
  if (!esRegistro(dicho)) return null;
  const denominaciones: Record<string, string> = {};
  for (const clase of ['billetes', 'monedas'] as const) {
    const escritas = esRegistro(dicho[clase]) ? dicho[clase] : {};
    for (const valor of DENOMINACIONES[clase]) {
      const escrita = escritas[valor];
      const cuantas = piezas(escrita ?? 0);
      if (cuantas === null) return null;
      if (cuantas > 0) denominaciones[valor] = String(cuantas);
    }
  }
  const [vales, comprobantes] = [papelitos(dicho.vales), papelitos(dicho.comprobantes)];
  if (!vales || !comprobantes) return null;
  return { denominaciones, vales, comprobantes, nota: valido.nota(dicho.nota) };
}
