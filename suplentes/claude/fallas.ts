// Las maneras en que un turno puede salir mal, para ver qué hace la aplicación.
import { type Falla, fallaDe, RITMO } from './ambiente.ts';
import { escribir, finCortado, finDelTurno, limites, mensaje, pedazo, sistema } from './eventos.ts';

interface Turno {
  pausa(ms: number): Promise<void>;
  detenido(): boolean;
}

/** Lo que Claude Code dice por su cuenta cuando no alcanza a Claude: sus palabras y sus campos. */
const DICE = {
  limite: ["You've hit your weekly limit · resets Monday at 9am", 'rate_limit', 429],
  cuenta: ['Login expired · Please run /login', 'authentication_failed', 401],
  ocupado: ['API Error: Repeated 529 Overloaded errors', 'overloaded', 529],
  largo: ['Prompt is too long', 'invalid_request', 400],
  pesado: ['Request too large (max 32MB)', 'invalid_request', 413],
  red: ["API Error: Can't reach the API server (ENOTFOUND)", 'unknown', null],
} as const;

export function rendirse(cual: keyof typeof DICE): void {
  const [text, error, api_error_status] = DICE[cual];
  mensaje([{ type: 'text', text }], {
    model: '<synthetic>',
    campos: { error, is_api_error_message: true, api_error_status },
  });
  finDelTurno(text, { is_error: true, api_error_status, terminal_reason: 'api_error' });
  process.exitCode = 1;
}

async function reintentar(datos: object, { pausa, detenido }: Turno): Promise<void> {
  for (let vez = 1; vez <= 3 && !detenido(); vez++) {
    sistema('api_retry', { attempt: vez, ...datos });
    await pausa(RITMO * 40);
  }
}

/** 2,000 eventos por segundo durante dos segundos, cada uno con la hora en que sale. */
async function hacerTorrente({ pausa }: Turno): Promise<void> {
  const desde = performance.now();
  for (let van = 0; van < 4000; await pausa(1))
    for (const tocan = Math.min(4000, (performance.now() - desde) * 2); van < tocan; van++)
      pedazo({
        type: 'content_block_delta',
        delta: { type: 'text_delta', text: 'letra ' },
        t: performance.timeOrigin + performance.now(),
      });
}

const FALLAN: Record<Exclude<Falla, 'ruido' | 'torrente'>, (turno: Turno) => Promise<unknown>> = {
  async limite(turno) {
    limites(1);
    await reintentar({ error_status: 429, error: 'rate_limit' }, turno);
    rendirse('limite');
  },
  async red(turno) {
    await reintentar({ error_status: null, error: 'unknown' }, turno);
    rendirse('red');
  },
  cuenta: async () => rendirse('cuenta'),
  async ocupado(turno) {
    await reintentar({ error_status: 529, error: 'overloaded' }, turno);
    rendirse('ocupado');
  },
  largo: async () => rendirse('largo'),
  pesado: async () => rendirse('pesado'),
  /** Muere con un renglón a medio escribir. */
  truena: () =>
    new Promise(() => {
      process.stdout.write('{"type":"assistant","message":{"content":[{"type":"te', () =>
        process.kill(process.pid, 'SIGKILL'),
      );
    }),
  async calla({ pausa, detenido }) {
    while (!detenido()) await pausa(1000);
    finCortado();
  },
};

/**
 * Renglones que ninguna aplicación espera: uno enorme, uno que no es JSON, uno desconocido y, a pedazos, lo que el
 * programa apunta donde nadie contestó.
 */
function hacerRuido(): void {
  const text = 'No response requested.';
  pedazo({ type: 'message_start', message: { model: '<synthetic>' } });
  pedazo({ type: 'content_block_delta', delta: { type: 'text_delta', text } });
  pedazo({ type: 'message_delta', delta: { stop_reason: 'stop_sequence' } });
  pedazo({ type: 'message_stop' });
  mensaje([{ type: 'text', text }], { model: '<synthetic>' });
  process.stdout.write('esto no es un evento\n\n[1, 2]\nnull\n');
  escribir({ type: 'novedad', subtype: 'de_otra_version', message: 7 });
  escribir({ type: 'user', message: { content: 'x'.repeat(10_000_000) } });
}

/** Lo que pesó se le manda a Claude otra vez con cada mensaje: en esa sesión ya no pasa ninguno. */
let pesa = false;

/** Contesta true si el turno ya se echó a perder. */
export async function fallar(texto: string, turno: Turno): Promise<boolean> {
  const falla = pesa ? 'pesado' : fallaDe(texto);
  pesa = falla === 'pesado';
  if (falla === 'ruido') hacerRuido();
  if (falla === 'torrente') await hacerTorrente(turno);
  if (!falla || falla === 'ruido' || falla === 'torrente') return false;
  await FALLAN[falla](turno);
  return true;
}
