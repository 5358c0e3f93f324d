// «Lo nuevo de Varemo», como lo publica la nube: qué cambió en cada versión y qué de eso pidió este despacho.
import { esRegistro, textos } from '../../../cimientos/nucleo/comun/formas.ts';
import { texto as enLetra } from '../../../cimientos/texto/comun/fecha.ts';
import type { EntradaDeLoNuevo, WhatsNewEntry, WhatsNewView } from './registros.ts';

export interface LoNuevoLeido {
  lista?: unknown[];
  error?: string;
  sinNube?: true;
}

const SIN_NUBE =
  'Lo nuevo de Varemo llega por la cuenta de tu despacho, y esta compu todavía no está conectada con él: conéctala en Configuración › Tu cuenta.';

const comoTexto = (valor: unknown): string => (typeof valor === 'string' ? valor : '');

const entrada = (una: Record<string, unknown>): EntradaDeLoNuevo => ({
  titulo: comoTexto(una.titulo),
  texto: comoTexto(una.texto),
  fecha: enLetra(comoTexto(una.fecha)),
  version: comoTexto(una.version) || null,
  tuya: una.tuya === true,
  folios: textos(una.folios).filter(folio => /^C-\d{3,}$/.test(folio)),
});

export function vistaLoNuevo(leido: LoNuevoLeido | null | undefined): WhatsNewView {
  if (!leido || leido.sinNube) return { nota: SIN_NUBE };
  if (leido.error) return { error: leido.error };
  const lista = (leido.lista ?? []).filter(esRegistro);
  if (lista.length === 0) return { nota: 'Todavía no hay novedades.' };
  return { entradas: lista.map(entrada) };
}

export const ejemploLoNuevo = (): WhatsNewEntry[] => [
  {
    fecha: '2026-10-12',
    version: '0.6.0',
    tuya: true,
    folios: ['C-012'],
    titulo: 'Si lo que corriges choca, te avisa',
    texto:
      'Cuando una corrección contradice otra que ya autorizó el socio, el asistente te lo dice antes de aplicarla.',
  },
  {
    fecha: '2026-10-12',
    version: '0.6.0',
    tuya: false,
    folios: [],
    titulo: 'Comentarios desde toda la app',
    texto:
      'En cualquier pantalla puedes decirnos qué falla o qué te gustaría, y te llega un folio.',
  },
  {
    fecha: '2026-10-10',
    version: '0.5.0',
    tuya: false,
    folios: [],
    titulo: 'El respaldo se prueba solo',
  },
];
