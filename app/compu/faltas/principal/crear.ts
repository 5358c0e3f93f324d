// «¿Mi compu sirve?»: lo que le falta a esta compu y lo que la persona ya decidió sobre eso.

import type { Escritorio } from '../../../../escritorio/tipos.ts';
import type { ClaudeCodeStatus } from '../../../asistente/sesiones/comun/cuenta_lista.ts';
import type { Cuaderno } from '../../../cimientos/nucleo/principal/cuaderno.ts';
import { avisar, type Estado } from '../../../cimientos/nucleo/principal/estado.ts';
import { alFrente } from '../../../cimientos/nucleo/principal/ventana.ts';
import { correrCorto } from '../../../cimientos/programas/principal/corto.ts';
import type { Respuestas } from '../../../cimientos/puente/comun/tabla.ts';
import { LIGAS } from '../comun/ligas.ts';
import type { ClaudeProbado } from '../comun/piezas.ts';
import { type compu, antivirus as tabla } from '../comun/puente.ts';
import { yaSiguio } from '../comun/revisar.ts';
import type { ComputerCheck } from '../comun/revision.ts';
import { crearMedir, type PiezasDeMedir } from './medir.ts';
import { type ComoSalir, crearMover } from './mover.ts';
import { crearPausa } from './pausa.ts';
import { crearPiezas } from './piezas.ts';

interface Piezas extends Omit<PiezasDeMedir, 'enPausa' | 'antivirus'> {
  /** Lo que ya se le avisó a la persona. */
  avisos: Cuaderno<Record<string, unknown>>;
  escritorio: Pick<Escritorio, 'abrirConSuPrograma'>;
  salida: ComoSalir;
  estado: Estado;
  foto: boolean;
  notificar: (aviso: { titulo: string; texto: string }) => unknown;
  estadoDeClaude: () => Promise<ClaudeCodeStatus | null>;
  /** Cómo queda una versión de Claude Code frente a las probadas. */
  probarClaude: ((version: string) => ClaudeProbado) | null;
}

export function crearCompu(piezas: Piezas) {
  const { avisos, escritorio, estado, notificar, correr = correrCorto } = piezas;
  const pausa = crearPausa({
    ...piezas,
    decir: enPausa => avisar(estado, tabla.alPausaAntivirus, { enPausa }),
    async notificar(aviso) {
      // Con la aplicación al frente, el aviso de arriba ya lo dice.
      if (!(await alFrente(estado))) notificar(aviso);
    },
  });
  const medir = crearMedir({ ...piezas, enPausa: pausa.enPausa, antivirus: pausa.nombres });

  async function revisarEstaCompu() {
    const [medida, dicho] = await Promise.all([medir(), avisos.leer().catch(() => null)]);
    return { ...medida, avisado: yaSiguio(medida, dicho?.compu) };
  }

  const respuestas: Respuestas<typeof compu & typeof tabla> = {
    ...pausa.respuestas,
    async revisarCompu(): Promise<ComputerCheck> {
      // El que ya volvieron a prender no se sigue diciendo.
      if (pausa.enPausa()) await pausa.mirar().catch(() => {});
      const { sonda: _, ...revision } = await revisarEstaCompu();
      return revision;
    },
    async seguirCompu(firma) {
      const suya = typeof firma === 'string' ? firma : '';
      // Si no se pudo guardar, la siguiente vez se vuelve a enseñar.
      await avisos.cambiar(todos => ({ ...todos, compu: suya })).catch(() => {});
      return true as const;
    },
    async abrirLigaCompu(liga) {
      if (!LIGAS.includes(liga)) return false;
      void escritorio.abrirConSuPrograma(liga);
      return true;
    },
    piezasCompu: crearPiezas({ ...piezas, correr, medir }),
    moverAAplicaciones: crearMover({ ...piezas, correr }),
  };

  return { revisarEstaCompu, revisarPausaAntivirus: pausa.mirar, respuestas };
}
