// El código que el celular lee con su cámara, con lo que le queda, hasta que el celular entra.
import { botonCopiar } from '../../../cimientos/piezas/renderer/botones/copiar.ts';
import { ponerOculto, ponerTexto } from '../../../cimientos/piezas/renderer/comunes.ts';
import { boton, con, nodo } from '../../../cimientos/piezas/renderer/nodo.ts';
import { comoFunciona } from '../../../cimientos/piezas/renderer/pliegues/pliegues.ts';
import { varemo } from '../../../cimientos/puente/renderer/puente.ts';
import { cuentaAtras } from '../comun/codigo.ts';
import type { PhoneListView } from '../comun/lista.ts';
import type { CodigoNuevo } from '../comun/puente.ts';
import { como, pasos } from '../comun/textos.ts';

interface Con {
  /** El que abre el código, y se esconde mientras se ve. */
  usar: HTMLButtonElement;
  decir: (frase: string, esError?: boolean) => void;
  pintarLista: () => Promise<PhoneListView>;
}

const SEGUNDO = 1000;
const SE_MIRA_CADA = 3;
const SIN_CODIGO = 'No se pudo pedir el código; intenta otra vez.';

export function panelParaEmparejar({ usar, decir, pintarLista }: Con): {
  panel: HTMLElement;
  abrir: () => Promise<void>;
  cerrar: () => void;
} {
  const panel = nodo('div', 'celular-panel');
  panel.hidden = true;
  let reloj: ReturnType<typeof setInterval> | undefined;
  /** Los que ya estaban; null mientras no se hayan podido leer con el código a la vista. */
  let yaEstaban: Set<string> | null = null;
  let vez = 0;
  let administra = false;

  function cerrar(): void {
    vez += 1;
    clearInterval(reloj);
    ponerOculto(panel, true);
    panel.replaceChildren();
    ponerOculto(usar, false);
  }

  async function buscarElNuevo(esta: number): Promise<void> {
    const { error, mios, todos } = await pintarLista();
    if (error || esta !== vez) return;
    administra = todos;
    const entran = mios.filter(({ quitar }) => quitar);
    const nuevo = yaEstaban && entran.find(({ id }) => !yaEstaban!.has(id));
    yaEstaban ??= new Set(mios.map(({ id }) => id));
    if (!nuevo) return;
    cerrar();
    // Quien haya visto el código antes entra con él: aquí se nota.
    decir(
      `Listo: tu ${nuevo.titulo.replace(/^Celular/, 'celular')} quedó emparejado. Ábrelo desde tu pantalla de inicio. Si no fue el tuyo, quítalo aquí arriba.`,
    );
  }

  function pintar({ copiar, direccion, qr, vence }: CodigoNuevo, esta: number): void {
    const marco = nodo('div', 'celular-qr');
    if (qr) marco.insertAdjacentHTML('beforeend', qr);
    const queda = nodo('p', 'nota celular-queda');
    const alDia = () => {
      const { texto, tono, vencido } = cuentaAtras(vence);
      ponerTexto(queda, texto);
      queda.classList.toggle('es-error', tono === 'rojo');
      queda.classList.toggle('pronto', tono === 'warn');
      marco.classList.toggle('vencido', vencido);
    };
    const lista = con(
      nodo('ol', 'con-numeros'),
      ...pasos(direccion).map(paso => nodo('li', '', paso)),
    );
    panel.replaceChildren();
    con(
      panel,
      con(
        nodo('div', 'celular-codigo'),
        marco,
        con(nodo('div', 'celular-pasos'), lista, queda, comoFunciona(como(administra))),
      ),
      con(
        nodo('div', 'bloque-botones'),
        copiar && botonCopiar(copiar, 'Copiar el código'),
        boton('boton-vidrio', 'Otro código', abrir),
        boton('boton-acento', 'Listo', () => {
          cerrar();
          usar.focus({ preventScroll: true });
          void pintarLista();
        }),
      ),
    );
    alDia();
    let van = 0;
    reloj = setInterval(() => {
      // Se cerró la hoja, o se armó otra vez sin este código: nadie lo está leyendo.
      if (panel.closest('.hoja-fondo')?.matches(':not([hidden])') !== true) return cerrar();
      alDia();
      van += 1;
      if (van % SE_MIRA_CADA === 0) void buscarElNuevo(esta);
    }, SEGUNDO);
    // En una ventana chica no cabe todo: el código sí, para que la cámara lo lea.
    marco.scrollIntoView({ block: 'center' });
  }

  async function abrir(): Promise<void> {
    cerrar();
    const esta = vez;
    yaEstaban = null;
    decir('');
    ponerOculto(usar, true);
    ponerOculto(panel, false);
    panel.replaceChildren(nodo('p', 'nota', 'Pidiendo el código…'));
    const dicho = await varemo.emparejarCelular().catch(() => null);
    if (esta !== vez) return;
    if (!dicho || 'error' in dicho) {
      cerrar();
      decir(dicho?.error || SIN_CODIGO, true);
      return;
    }
    await buscarElNuevo(esta);
    if (esta === vez) pintar(dicho, esta);
  }

  return { panel, abrir, cerrar };
}
