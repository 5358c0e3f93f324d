// El navegador corta lo que se pega y no cabe, y no lo dice: quien lo pegó lo sabe antes de mandar sólo una parte.
import { conComas } from '../../../texto/comun/cifras.ts';
import { dejarAviso } from '../botones/globo.ts';

export function montarPegar(): void {
  document.addEventListener('paste', pegar => {
    const campo = pegar.target;
    const seEscribe = campo instanceof HTMLTextAreaElement || campo instanceof HTMLInputElement;
    if (!seEscribe || campo.maxLength < 0 || pegar.defaultPrevented) return;
    const pegado = (pegar.clipboardData?.getData('text') ?? '').replace(/\r\n/g, '\n').trimEnd();
    const { maxLength, selectionEnd, selectionStart, value } = campo;
    const seQueda = value.length - ((selectionEnd ?? 0) - (selectionStart ?? 0));
    if (seQueda + pegado.length <= maxLength) return;
    dejarAviso(campo, {
      titulo: 'No cupo todo lo que pegaste',
      estado: `Aquí caben ${conComas(maxLength)} letras: el final de lo que pegaste se quedó fuera.`,
    });
  });
}
