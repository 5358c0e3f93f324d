// La pregunta que pide una razón: la persona va contra lo que la aplicación decidió o propuso.
import { LUGARES, type LugarPorQue, falta as loQueFalta } from '../../../preguntas/comun/porque.ts';
import { nodo } from '../nodo.ts';
import { decirDespues, intentar } from './abrir.ts';
import {
  armarPanel,
  cerrarLaDeAhi,
  type PanelDePregunta,
  ponerPanel,
  quitarPanel,
} from './panel.ts';

export function preguntaPorque(
  cont: HTMLElement | null | undefined,
  clave: keyof typeof LUGARES,
  alSi: (razon: string) => unknown,
  { reemplaza = null }: { reemplaza?: HTMLElement | null } = {},
): PanelDePregunta | null {
  if (!cont) return null;
  cerrarLaDeAhi(cont);

  const lugar: LugarPorQue = LUGARES[clave];
  const { pregunta, texto, boton, peligro = false, explica } = lugar;
  const caja = nodo('textarea', 'campo porque-campo');
  caja.rows = 1;
  caja.placeholder = lugar.campo;
  caja.ariaLabel = lugar.campo;
  const { panel, cancelar, actuar, decir, ocupar } = armarPanel(
    { pregunta, texto, boton },
    peligro,
    [caja],
  );
  panel.classList.add('con-porque');
  cancelar.addEventListener('click', () => quitarPanel(panel));
  actuar.addEventListener('click', async () => {
    const falta = loQueFalta(caja.value, { corto: explica });
    decir(falta ?? '');
    if (falta) return caja.focus();
    ocupar(true);
    const falla = await intentar(() => alSi(caja.value.replace(/\s+/g, ' ').trim()));
    ocupar(false);
    if (!panel.isConnected) decirDespues(panel, falla);
    // Lo que escribió no se pierde: se puede volver a mandar.
    else if (falla !== null) decir(falla);
    else quitarPanel(panel);
  });

  ponerPanel(panel, cont, reemplaza);
  caja.focus();
  return panel;
}
