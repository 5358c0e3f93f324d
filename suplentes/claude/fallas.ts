// Las maneras en que un turno puede salir mal, para ver qué hace la aplicación.
import { type Falla, fallaDe, RITMO } from './ambiente.ts';
import { escribir, finDelTurno, limites, mensaje, pedazo, sistema } from './eventos.ts';

interface Turno {
  pausa(ms: number): Promise<void>;
  detenido(): boolean;
}

/** Lo que Claude Code dice por su cuenta cuando no alcanza a Claude. */
function rendirse(porque: string): void {
  const text = `API Error: ${porque}`;
  mensaje([{ type: 'text', text }], null, '<synthetic>');
  finDelTurno(text, true);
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
    rendirse('usage limit reached');
  },
  async red(turno) {
    await reintentar({ error_status: null, error: 'unknown' }, turno);
    rendirse('Connection error.');
  },
  /** Muere con un renglón a medio escribir. */
  truena: () =>
    new Promise(() => {
      process.stdout.write('{"type":"assistant","message":{"content":[{"type":"te', () =>
        process.kill(process.pid, 'SIGKILL'),
      );
    }),
  async calla({ pausa, detenido }) {
    while (!detenido()) await pausa(1000);
    finDelTurno('', true);
  },
};

/** Renglones que ninguna aplicación espera: uno enorme, uno que no es JSON y uno desconocido. */
function hacerRuido(): void {
  process.stdout.write('esto no es un evento\n\n[1, 2]\nnull\n');
  escribir({ type: 'novedad', subtype: 'de_otra_version', message: 7 });
  escribir({ type: 'user', message: { content: 'x'.repeat(10_000_000) } });
}

/** Contesta true si el turno ya se echó a perder. */
export async function fallar(texto: string, turno: Turno): Promise<boolean> {
  const falla = fallaDe(texto);
  if (falla === 'ruido') hacerRuido();
  if (falla === 'torrente') await hacerTorrente(turno);
  if (!falla || falla === 'ruido' || falla === 'torrente') return false;
  await FALLAN[falla](turno);
  return true;
}
