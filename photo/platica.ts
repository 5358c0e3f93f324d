// Las pláticas aparte, para las escenas: lo que ya se dijo en una y lo que el asistente propone al acabar.
import type { MensajeDeAclaracion } from '../app/dudas/platicas/comun/aclaraciones.ts';
import { foto } from '../app/dudas/platicas/principal/ejemplo.ts';
import type { Leido } from './escena.ts';
import type { Marco } from './marco.ts';

const ID = '00000000-0000-4000-8000-000000000000';

/** Lo que dice la caja donde se confirma, y lo que la rodea. */
export interface PorConfirmar {
  titulo: string;
  nota: string;
  pregunta: string;
  aviso: string;
  /** La caja de la razón: lo que tiene escrito, o null si no la pide. */
  razon: string | null;
  pideNombre: boolean;
  mensaje: string;
  botones: Leido['botones'];
}

export const dice = (quien: MensajeDeAclaracion['quien'], texto: string): MensajeDeAclaracion => ({
  quien,
  texto,
});

/** La próxima plática que se abra continúa una que ya dijo eso, de hace `hace` minutos. */
export function yaSePlatico(
  { pon }: Pick<Marco, 'pon'>,
  dichos: readonly MensajeDeAclaracion[],
  hace = 45,
): void {
  const t = new Date(Date.now() - hace * 60_000).toISOString();
  const entrada = { id: ID, rubro: null, papel: null, nota: null, creada: t, usada: t };
  pon(foto, { platica: { entrada: { ...entrada, estado: 'abierta' }, dichos: [...dichos] } });
}

/** El asistente usa su herramienta y acaba su turno: la hoja pregunta si así queda. */
export async function propone(
  { hasta, js }: Pick<Marco, 'hasta' | 'js'>,
  herramienta: 'anotar_aclaracion' | 'concluir_pendiente' | 'concluir_correccion',
  input: object,
  /** Lo que contesta antes. */
  texto = '',
): Promise<PorConfirmar> {
  const usa = { type: 'tool_use', id: 'u1', name: herramienta, input };
  const content = texto ? [{ type: 'text', text: texto }, usa] : [usa];
  const eventos = [{ type: 'assistant', message: { content } }, { type: 'result' }];
  // Lo que llega antes de que la plática esté abierta no es de nadie.
  await hasta(`(${JSON.stringify(eventos)}.forEach(ev => escucharPlatica({ id: '${ID}', ev })),
    ['platica-confirmar', 'aclaracion-pregunta'].some(id => document.getElementById(id).checkVisibility()))`);
  return leePorConfirmar({ js });
}

export const leePorConfirmar = ({ js }: Pick<Marco, 'js'>): Promise<PorConfirmar> =>
  js(() => {
    const el = (id: string) => document.getElementById(id)!;
    const visto = (id: string) => (el(id).checkVisibility() ? el(id).textContent!.trim() : '');
    const razon = el('platica-razon') as HTMLTextAreaElement;
    return {
      titulo: visto('aclaracion-titulo'),
      nota: visto('aclaracion-nota'),
      pregunta: visto('platica-pregunta'),
      aviso: visto('platica-aviso'),
      razon: razon.checkVisibility() ? razon.value : null,
      pideNombre: el('platica-quien').checkVisibility(),
      mensaje: visto('platica-mensaje'),
      botones: [...el('platica-confirmar').querySelectorAll('button')]
        .filter(uno => uno.checkVisibility())
        .map((uno): [string, 'principal' | ''] => [
          uno.textContent!.trim(),
          uno.matches('.boton-acento') ? 'principal' : '',
        ]),
    };
  });
