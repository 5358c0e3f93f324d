// A quién se le asigna un papel de la calidad: los que pueden, en su renglón, y la pregunta antes de asignarlo.
import { pintarOpciones } from '../../../cimientos/piezas/renderer/campos/opciones.ts';
import { ponerOculto } from '../../../cimientos/piezas/renderer/comunes.ts';
import { boton, con, nodo } from '../../../cimientos/piezas/renderer/nodo.ts';
import { comoDesplazar } from '../../../cimientos/piezas/renderer/pantalla.ts';
import {
  noSePudo,
  preguntaDe,
  preguntaEn,
} from '../../../cimientos/piezas/renderer/pregunta/pregunta.ts';
import { nadaTieneElFoco } from '../../../cimientos/piezas/renderer/teclado/lugar.ts';
import { varemo } from '../../../cimientos/puente/renderer/puente.ts';
import { nombreDelPapel, type PapelConQuien } from '../comun/vista.ts';

/** Quien ya no tiene acceso no responde de nada. Null si la nube no contestó quiénes son. */
async function losDemas(yo: string): Promise<{ valor: string; texto: string }[] | null> {
  const gente = await varemo.personas().catch(() => null);
  if (!gente || !('personas' in gente)) return null;
  return gente.personas
    .filter(({ id, estado }) => estado !== 'sin_acceso' && id !== yo)
    .map(({ id, nombre }) => ({ valor: id, texto: nombre }));
}

interface Elegir {
  papel: PapelConQuien;
  yo: string;
  /** El renglón de ese papel: ahí se pregunta. */
  fila: HTMLElement;
  cambiar: HTMLButtonElement;
  alAsignar: (dice: string) => unknown;
}

export async function elegirQuien({ papel, yo, fila, cambiar, alAsignar }: Elegir): Promise<void> {
  const { clave, quien } = papel;
  const suyo = nombreDelPapel(clave);
  // Lo de otro papel, aunque ya se esté preguntando si se asigna.
  const abiertas = ':is(.responsable-elegir, .pregunta-quita) .boton-texto';
  for (const otra of fila.parentElement?.querySelectorAll<HTMLElement>(abiertas) ?? [])
    otra.click();
  const dice = nodo('p', 'nota chica', 'Trayendo a la gente del despacho…');
  dice.role = 'status';
  const riel = nodo('div', 'segmento');
  riel.role = 'radiogroup';
  riel.dataset.recorre = '';
  riel.ariaLabel = `Quién es ${suyo}`;
  const cancelar = boton('boton-texto', 'Cancelar', () => {
    caja.remove();
    ponerOculto(cambiar, false);
    cambiar.focus({ preventScroll: true });
  });
  const caja = con(nodo('div', 'responsable-elegir'), dice, riel, cancelar);
  ponerOculto(cambiar, true);
  fila.append(caja);
  caja.scrollIntoView({ block: 'nearest', behavior: comoDesplazar() });

  const demas = await losDemas(yo);
  if (!caja.isConnected) return;
  const opciones = [{ valor: yo, texto: 'Tú' }, ...(demas ?? [])];
  dice.textContent = demas
    ? `Quién es ${suyo}:`
    : 'No se pudo traer a los demás del despacho; intenta otra vez para escoger a alguno.';
  const elegir = (id: string) => {
    const nombre = id === yo ? null : opciones.find(({ valor }) => valor === id)!.texto;
    preguntaEn(
      fila,
      preguntaDe('responsableCalidad', { papel: suyo, nombre, antes: quien?.nombre }),
      async () => {
        const quienEs = { papel: clave, id, ...(nombre && { nombre }) };
        const hecho = await varemo.asignarResponsable(quienEs).catch(() => null);
        if (!hecho || 'error' in hecho)
          throw noSePudo(hecho?.error || 'No se pudo; intenta otra vez.');
        await alAsignar(
          nombre
            ? `Listo: ${nombre} ya lo ve en su cuenta para aceptarlo.`
            : `Listo: llevas el papel de ${suyo}.`,
        );
        caja.remove();
      },
      { reemplaza: caja },
    );
  };
  pintarOpciones(riel, opciones, quien?.id ?? '', elegir);
  // El botón que la abrió ya no se ve: quien usa el teclado sigue aquí.
  if (nadaTieneElFoco())
    riel.querySelector<HTMLElement>('[tabindex="0"]')?.focus({ preventScroll: true });
  caja.scrollIntoView({ block: 'nearest', behavior: comoDesplazar() });
}
