// Lo que la cuenta del despacho espera de la persona, en su panel.

import { DEL_DESPACHO, EMPRESA, senaDe } from '../../../photo/ejemplos.ts';
import { pantalla } from '../../../photo/escena.ts';
import { enLasDos, recorrido } from '../../../photo/marco.ts';
import { foto as deAuditorias } from '../../auditorias/lista/principal/ejemplo.ts';
import { foto as deGente } from '../gente/principal/ejemplo.ts';

const FILA = '[data-clave="socioFirma"]';

export const espera = recorrido({ nombre: 'espera' }, async marco => {
  const { js, panel, pon, clicEn } = marco;
  pon(deGente, { caso: 'gente' });
  pon(deAuditorias, {
    sinFirma: DEL_DESPACHO.slice(0, 2).map(una => ({
      trabajo: senaDe(una),
      titulo: `${una.empresa}, ${una.ejercicio}`,
      ejercicio: una.ejercicio!,
    })),
  });
  await panel();
  await js('revisarEsperaCuenta()');
  await enLasDos(marco, async sufijo => {
    await js(cual => document.querySelector(cual)!.scrollIntoView({ block: 'center' }), FILA);
    await pantalla(marco, 'espera-cuenta', 'no sabe qué lugar tiene', sufijo);
    // En la ventana de siempre ya se ve al ponerlo.
    if (!sufijo) return;
    await clicEn(`${FILA} button`);
    await pantalla(marco, 'espera-firma', `¿La firmas tú: “${EMPRESA}`, sufijo);
    await clicEn(`${FILA} .pregunta-quita button:not(.boton-acento)`);
  });
});
