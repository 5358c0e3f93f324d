// Cada cambio de una regla se pregunta donde se hizo; si no se pudo, la pregunta sigue abierta y lo dice.
import { alLlenar, type Mensaje } from '../../../cimientos/piezas/renderer/campos/formas.ts';
import { noSePudo, preguntaEn } from '../../../cimientos/piezas/renderer/pregunta/pregunta.ts';
import type { ActionQuestion } from '../../../cimientos/preguntas/comun/registros.ts';
import { varemo } from '../../../cimientos/puente/renderer/puente.ts';
import type { ReglasGuardadas } from '../comun/puente.ts';
import type { CambioDeReglas } from '../comun/registros.ts';

export async function guardarReglas(cambio: CambioDeReglas): Promise<ReglasGuardadas> {
  const hecho = await varemo.guardarReglas(cambio).catch(() => null);
  if (hecho && 'ok' in hecho) return hecho as ReglasGuardadas;
  throw noSePudo(String(hecho?.error || 'No se pudo; intenta otra vez.'));
}

let cerrarLaOtra = () => {};

/** De las formas de las reglas, una a la vez: la que se abre cierra la otra. */
export function soloEsta(cerrar: () => void): void {
  if (cerrar !== cerrarLaOtra) cerrarLaOtra();
  cerrarLaOtra = cerrar;
}

/** En el renglón del campo, que puede estar lejos del botón; si no es de ninguno, junto al botón. */
export function decirLoQueFalta(
  { renglon, decir }: Mensaje,
  falta: string,
  pie: HTMLElement,
  foco?: HTMLElement,
): void {
  const donde = foco?.closest('.parametros-forma > *');
  if (donde) donde.after(renglon);
  else pie.before(renglon);
  decir(falta, true);
  foco?.focus();
}

interface Cambio {
  donde: HTMLElement;
  /** Lo que se esconde mientras se contesta. */
  reemplaza?: HTMLElement;
  q: ActionQuestion;
  cambio: CambioDeReglas;
  alGuardar: (quedaron: ReglasGuardadas) => unknown;
}

export function preguntarYGuardar({ donde, reemplaza, q, cambio, alGuardar }: Cambio): void {
  const panel = preguntaEn(donde, q, async () => alGuardar(await guardarReglas(cambio)), {
    ...(reemplaza && { reemplaza }),
  });
  // Lo que se pregunta es lo que se guarda: si se escribe otra cosa, se pregunta otra vez.
  alLlenar(donde, () => panel?.cerrarPregunta?.());
}
