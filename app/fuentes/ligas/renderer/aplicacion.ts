// Los dos datos de la aplicación de Microsoft del despacho. Si no se guardan, lo escrito se queda, también al cerrar la hoja.

import { visor } from '../../../cimientos/panel/renderer/visor.ts';
import {
  botonesJuntos,
  ponerOculto,
  ponerTexto,
} from '../../../cimientos/piezas/renderer/comunes.ts';
import { boton, con, nodo } from '../../../cimientos/piezas/renderer/nodo.ts';
import { varemo } from '../../../cimientos/puente/renderer/puente.ts';
import { recordarForma } from '../../../despacho/cuenta/renderer/escrito.ts';
import type { EstadoMicrosoft } from '../comun/registros.ts';

function campo(rotulo: string, pista: string, valor: string): [HTMLElement, HTMLInputElement] {
  const entrada = nodo('input', 'campo tal-cual');
  Object.assign(entrada, { type: 'text', placeholder: pista, value: valor, spellcheck: false });
  entrada.autocomplete = 'off';
  return [con(nodo('label', 'campo-con-rotulo'), rotulo, entrada), entrada];
}

/** `antes`: la que se está cambiando; sin ella, es la primera. */
export function datosDeLaAplicacion(
  antes: EstadoMicrosoft | null,
  { alGuardar, alCancelar }: { alGuardar(): unknown; alCancelar(): void },
): HTMLFormElement {
  const [uno, aplicacion] = campo(
    'Aplicación',
    'Pega aquí “Application (client) ID”',
    antes?.aplicacion ?? '',
  );
  const [otro, directorio] = campo(
    'Directorio',
    'Pega aquí “Directory (tenant) ID”',
    antes?.directorio ?? '',
  );
  const error = nodo('p', 'mensaje-campo es-error');
  error.role = 'alert';
  error.hidden = true;
  const guardar = boton('boton-acento', 'Guardar');
  guardar.type = 'submit';
  const botones = botonesJuntos(
    'bloque-botones',
    antes &&
      boton('boton-texto', 'Cancelar', () => {
        borrador.quitar();
        alCancelar();
      }),
    guardar,
  );
  const forma = con(nodo('form', 'datos-microsoft'), uno, otro, error, botones);
  const borrador = recordarForma(forma, 'aplicación de Microsoft');
  forma.addEventListener('submit', async envio => {
    envio.preventDefault();
    guardar.disabled = true;
    const hecho = await varemo
      .onedriveGuardar(
        { aplicacion: aplicacion.value, directorio: directorio.value },
        visor?.trabajo ?? null,
      )
      .catch(() => ({ error: 'No se pudo guardar; intenta otra vez.' }));
    guardar.disabled = false;
    if (!('error' in hecho)) {
      borrador.quitar();
      return alGuardar();
    }
    ponerTexto(error, hecho.error);
    ponerOculto(error, false);
    error.scrollIntoView({ block: 'nearest' });
  });
  return forma;
}
