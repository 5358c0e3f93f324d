// El contador en una página: sólo la vigila desde que alguien pica un control hasta que algo cambia.
import { sobra } from '../../../../cimientos/piezas/renderer/botones/dobleclic.ts';
import { type Contador, crear } from './contador.ts';
import { cambioAlgo, delBoton } from './controles.ts';

type Campo = HTMLInputElement | HTMLTextAreaElement | HTMLSelectElement;

const valorDe = (campo: Campo): string =>
  campo instanceof HTMLInputElement && ['checkbox', 'radio'].includes(campo.type)
    ? String(campo.checked)
    : campo.value;

const firma = (documento: Document): string =>
  [...documento.querySelectorAll<Campo>('input, textarea, select')].map(valorDe).join('\u0001');

export function montar(
  documento: Document,
  ventana: Window,
  preguntar: (control: HTMLElement) => void,
): Contador<HTMLElement> {
  const vigia = new MutationObserver(cambios => {
    if (cambioAlgo(cambios)) contador.cambio();
  });
  const olvidar = () => contador.olvidar();
  const alEnfocar = ({ target }: FocusEvent) => {
    if (!contador.de?.contains(target as Node)) olvidar();
  };

  const contador = crear<HTMLElement>({
    preguntar,
    firma: () => firma(documento),
    alArmar() {
      vigia.observe(documento, {
        subtree: true,
        childList: true,
        characterData: true,
        attributes: true,
        attributeOldValue: true,
      });
      documento.addEventListener('scroll', olvidar, { capture: true, passive: true });
      ventana.addEventListener('blur', olvidar);
      documento.addEventListener('focusin', alEnfocar, true);
    },
    alDesarmar() {
      vigia.disconnect();
      documento.removeEventListener('scroll', olvidar, { capture: true });
      ventana.removeEventListener('blur', olvidar);
      documento.removeEventListener('focusin', alEnfocar, true);
    },
  });

  // Antes que los oyentes de la página, y que quien se queda con el segundo clic de un doble clic.
  ventana.addEventListener(
    'click',
    clic => {
      if (!clic.isTrusted) return;
      const control = delBoton(clic.target as Element);
      // El primero ya respondió, y los que le siguen de corrido no hacen nada a propósito.
      if (control && sobra(clic) && contador.de !== control) return;
      if (control) contador.clic(control);
      else contador.olvidar();
    },
    true,
  );
  return contador;
}
