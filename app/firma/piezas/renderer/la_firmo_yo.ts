// Quien trabaja por su cuenta firma lo suyo: sólo falta que diga cómo se llama.
import { SIN_DESPACHO } from '../../../cimientos/nube/comun/derechos.ts';
import { miNombre } from '../../../cimientos/panel/renderer/en_esta.ts';
import { almacen } from '../../../cimientos/piezas/renderer/almacen.ts';
import { boton } from '../../../cimientos/piezas/renderer/nodo.ts';
import { varemo } from '../../../cimientos/puente/renderer/puente.ts';
import { cajaConRazon } from './caja.ts';

/** Pregunta en `fila`; `reemplaza` es lo que se quita mientras, si no es sólo el botón. */
export function botonLaFirmoYo(
  clase: string,
  dice: string,
  fila: HTMLElement,
  reemplaza?: HTMLElement,
): HTMLElement {
  const suyo = boton(clase, dice, () =>
    cajaConRazon(fila, reemplaza ?? suyo, {
      pregunta: '¿La firmas tú?',
      texto:
        'Queda en su alta, con tu nombre: así sales en los documentos del cierre, y lo que decide quien firma lo decides tú. Si la firma un socio de tu despacho, conecta antes esta compu, en “Tu cuenta”.',
      campo: 'Tu nombre completo, como firmas',
      boton: 'La firmo yo',
      escrito: miNombre(),
      minimo: 3,
      falta: 'Escribe tu nombre, como firmas.',
      largo: 120,
      alto: 1,
      async alMandar(nombre, { trabajo }) {
        const dicho = await varemo.ponerSocioFirma({ persona: SIN_DESPACHO, nombre, trabajo });
        if (!('error' in dicho)) almacen.setItem('varemo-quien', dicho.socio.nombre);
        return dicho;
      },
    }),
  );
  return suyo;
}
