// Leer un texto en voz alta, con una voz de la misma compu. En toda la página sólo se lee uno a la vez.
//
//   const fue = await hablar(texto, { alTerminar: () => ponerTexto(boton, 'Escucharlo') });
//   if (!fue.ok) decir(porQueNo(fue.razon, VOZ_DONDE));
import { elegir, type PorQueNo, partes } from '../comun/voces.ts';

export { elegir, partes, porQueNo, TOPE } from '../comun/voces.ts';

const LO_QUE_TARDAN_MS = 1500;

/** La lectura en curso, con lo que va a decir: si nadie lo guardara, el navegador lo olvida y nunca avisa que acabó. */
let lectura: { dichos: SpeechSynthesisUtterance[] } | null = null;

export const hablando = (): boolean => lectura !== null;

/** Cuántas veces se ha callado: la lectura que todavía esperaba su voz ya no empieza. */
let calladas = 0;

/** La primera vez que se piden, el sistema las da un momento después. */
async function lasVoces(sintesis: SpeechSynthesis): Promise<SpeechSynthesisVoice[]> {
  const voces = sintesis.getVoices();
  if (voces.length > 0) return voces;
  await new Promise(llegaron => {
    sintesis.addEventListener('voiceschanged', llegaron, { once: true });
    setTimeout(llegaron, LO_QUE_TARDAN_MS);
  });
  return sintesis.getVoices();
}

interface ComoHablar {
  sintesis?: SpeechSynthesis;
  Dicho?: typeof SpeechSynthesisUtterance;
  /** Acabó sola o falló; si la callaron, no. */
  alTerminar?: () => void;
}

/** `callada`: antes de que empezara la callaron, o ya empezó otra, y no hay nada que decir. */
type Hablado =
  | { ok: true; voz: string; partes: number }
  | { ok: false; razon: PorQueNo }
  | { ok: false; razon: 'callada' };

export async function hablar(
  texto: string,
  {
    sintesis = window.speechSynthesis,
    Dicho = window.SpeechSynthesisUtterance,
    alTerminar,
  }: ComoHablar = {},
): Promise<Hablado> {
  if (!sintesis || !Dicho) return { ok: false, razon: 'sin_sintesis' };
  const antes = calladas;
  const voz = elegir(await lasVoces(sintesis));
  if (calladas !== antes) return { ok: false, razon: 'callada' };
  if (!voz) return { ok: false, razon: 'sin_voz' };
  const suyas = partes(texto);
  if (suyas.length === 0) return { ok: false, razon: 'vacio' };

  callar(sintesis);
  const esta = {
    dichos: suyas.map(parte =>
      Object.assign(new Dicho(parte), { voice: voz, lang: voz.lang, rate: 1 }),
    ),
  };
  lectura = esta;
  const acabar = () => {
    if (lectura !== esta) return;
    lectura = null;
    alTerminar?.();
  };
  esta.dichos.at(-1)!.onend = acabar;
  for (const dicho of esta.dichos) {
    dicho.onerror = acabar;
    sintesis.speak(dicho);
  }
  return { ok: true, voz: voz.name, partes: suyas.length };
}

export function callar(sintesis: SpeechSynthesis | undefined = window.speechSynthesis): void {
  lectura = null;
  calladas++;
  sintesis?.cancel();
}
