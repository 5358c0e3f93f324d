// El panel con sus propias fuentes de verdad, y sin las de los temas que no leen la auditoría.
import { crearElPanel } from '../../../casa/principal/panel.ts';

export function panelDePrueba(abierta: () => string | null, estado: object = {}) {
  return crearElPanel({
    abierta,
    estado,
    anotar: () => {},
    registro: { arreglar: (alta: unknown) => alta },
    calificarPedidas: async () => [],
    fuera: () => async () => null,
    mientras: () => async () => null,
    ligas: () => async () => null,
    fila: {
      ...{ memoria: () => null, memoriaFila: () => null, programados: async () => [] },
      tablero: () => async () => null,
      prepGasto: async () => null,
    },
    preparaciones: {},
    despacho: { yoEnElDespacho: () => null, socioQueFirma: () => null },
    capacidad: { capacidad: async () => null, capacidadBoton: async () => null },
    rutina: { rutinaGasto: async () => null, confirmaEspera: async () => null },
  } as unknown as Parameters<typeof crearElPanel>[0]);
}
