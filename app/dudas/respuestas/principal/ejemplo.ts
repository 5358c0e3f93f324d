// En las fotos nada se guarda: lo que se pega, se confirma o se descarta cambia la respuesta del panel de ejemplo.
import { foto as delPanel } from '../../../cimientos/panel/principal/ejemplo.ts';
import type { Respuestas } from '../../../cimientos/puente/comun/tabla.ts';
import type { respuestas } from '../comun/puente.ts';
import type { AnswerSection, ConfirmOutcome, De, PastedAnswer } from '../comun/registros.ts';

/** El que sigue de los pendientes que ya tiene la auditoría de ejemplo. */
const PRIMER_PENDIENTE = 31;
const NO_ESTA = { error: 'No se encontró esa respuesta.' };

const hoy = (quien: string) => ({ fecha: new Date().toISOString(), quien });

function cambiar(de: De, cambio: Partial<AnswerSection>): void {
  const { visor } = delPanel;
  if (!visor?.respuestas) return;
  const lado = { ...visor.respuestas[de], ...cambio };
  delPanel.visor = { ...visor, respuestas: { ...visor.respuestas, [de]: lado } };
}

function cual(id: string) {
  const lados = delPanel.visor?.respuestas;
  const de = (['cliente', 'equipo'] as const).find(uno => lados?.[uno].abierta?.id === id);
  return lados && de ? { de, ...lados[de], abierta: lados[de].abierta! } : null;
}

/** Lo que haría el plugin con lo que está marcado. */
function alConfirmar({ filas = [], nuevos = [] }: PastedAnswer): ConfirmOutcome {
  const ids = (si: (fila: (typeof filas)[number]) => boolean) =>
    filas.filter(si).map(({ id }) => id);
  const calla = ({ estado, dice }: (typeof filas)[number]) => estado === 'falta' && !dice;
  return {
    resueltos: ids(({ estado }) => estado === 'resuelto'),
    con_nota: ids(fila => fila.estado !== 'resuelto' && !calla(fila)),
    no_mencionan: ids(calla),
    pendientes: [...filas, ...nuevos]
      .flatMap(({ pendiente }) => pendiente ?? [])
      .map((pregunta, i) => `P${PRIMER_PENDIENTE + i}: ${pregunta}`),
    ya_no_estaban: [],
    detenidos: [],
  };
}

export const ejemplo: Respuestas<typeof respuestas> = {
  respuestasPegar({ de, texto, quien }) {
    const lado = delPanel.visor?.respuestas?.[de];
    if (!lado?.puntos) return { error: 'No hay nada pedido que siga pendiente.' };
    const id = `R${lado.antes.length + 1}`;
    cambiar(de, { abierta: { id, de, estado: 'por_leer', texto, pegada: hoy(quien) } });
    return { ok: true, id };
  },
  respuestasLeyendo() {},
  respuestasConfirmar({ id, quien }) {
    const suya = cual(id);
    if (!suya) return NO_ESTA;
    const { de, abierta, antes, puntos } = suya;
    const hecho = alConfirmar(abierta);
    const confirmada: PastedAnswer = {
      ...abierta,
      estado: 'confirmada',
      confirmada: { ...hoy(quien), hecho },
    };
    const quedan = puntos - hecho.resueltos.length;
    cambiar(de, { abierta: null, antes: [confirmada, ...antes], puntos: quedan });
    return { ok: true, ...hecho };
  },
  respuestasDescartar({ id, quien }) {
    const suya = cual(id);
    if (!suya) return NO_ESTA;
    const descartada: PastedAnswer = {
      ...suya.abierta,
      estado: 'descartada',
      descartada: hoy(quien),
    };
    cambiar(suya.de, { abierta: null, antes: [descartada, ...suya.antes] });
    return { ok: true };
  },
};
