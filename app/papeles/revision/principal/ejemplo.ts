// Un papel inventado para revisar. En las fotos no se abre ni se anota nada.
import { foto as delPanel } from '../../../cimientos/panel/principal/ejemplo.ts';
import type { Llega, Respuestas } from '../../../cimientos/puente/comun/tabla.ts';
import type { Aprobado, CambioFuera, PedidoDeAprobar, revision } from '../comun/puente.ts';

interface Foto {
  cambio: CambioFuera | null;
  revisado: string[];
  noPuede: string | null;
  aprobado: Aprobado;
  /** Lo último que se habría aprobado. */
  pedido: Llega<PedidoDeAprobar> | null;
}

/** Lo que una escena pone. */
export const foto: Foto = {
  cambio: null,
  revisado: [],
  noPuede: null,
  aprobado: { error: 'Primero elige una auditoría.' },
  pedido: null,
};

export const FUERA: CambioFuera = {
  id: 'H2',
  texto:
    'Después de entregarlo, alguien le cambió: C14 de “Conciliación” (una cifra tecleada encima de su fórmula); B9 de “Conciliación” (otro texto). El asistente revisa el cambio contra su evidencia y la norma. Apruébalo cuando lo haya revisado.',
};

export const RAPIDO: Aprobado = {
  confirmar: true,
  texto:
    'Tuviste “Conciliación bancaria” abierto unos 2 minutos; lo normal para este papel es revisarlo en unos 35. ¿Ya revisaste sus cifras contra su fuente? Si sí, apruébalo.',
  boton: 'Sí, ya las revisé: aprobar',
};

const DEL_CLIENTE = 'De la carpeta del cliente';

const nombreDe = (corrida: string) =>
  delPanel.visor?.avance?.papeles.find(papel => papel.corrida === corrida)?.nombre ??
  'Conciliación bancaria';

export const ejemplo: Respuestas<typeof revision> = {
  fuentesDelPapel: async ({ corrida }) => ({
    entrega: `${nombreDe(corrida)} (AGENTE).xlsx`,
    demas: [],
    sinAprobar: ['Arqueo de caja'],
    fuentes: [
      {
        archivo: 'Estado de cuenta octubre.pdf',
        de: DEL_CLIENTE,
        lugar: 'página 1, saldo final',
        esta: true,
      },
      {
        archivo: 'Balanza octubre.xlsx',
        de: DEL_CLIENTE,
        lugar: 'hoja Balanza, renglón 12',
        esta: true,
      },
    ],
  }),
  abrirFuenteDelPapel: async () => ({ ok: true }),
  pendientesDelPapel: async () => ({
    pendientes: [
      { id: 'P2', titulo: '¿De quién es el depósito en efectivo del 22 de agosto?' },
      { id: 'P6', titulo: '¿Se registra ya la comisión de octubre?' },
    ],
    cambio: foto.cambio,
    revisado: foto.revisado,
    noPuede: foto.noPuede,
    quien: null,
    vio: {},
  }),
  notaDeAprobacion: async () => ({}),
  async aprobarPapel(pedido) {
    foto.pedido = pedido;
    return foto.aprobado;
  },
};
