// Lo que la cuenta del despacho espera de la persona, en su panel.

import { DEL_DESPACHO, EMPRESA, senaDe } from '../../../photo/ejemplos.ts';
import { pantalla } from '../../../photo/escena.ts';
import { enLasDos, recorrido } from '../../../photo/marco.ts';
import { foto as deAuditorias } from '../../auditorias/lista/principal/ejemplo.ts';
import { foto as deLaNube } from '../../cimientos/nube/principal/ejemplo.ts';
import { foto as deGente } from '../gente/principal/ejemplo.ts';

/**
 * It matches the `clave` that `esperaDeRelevos` gives its notices.
 */
const RELEVO = '[data-clave="relevo"]';
const FILA = '[data-clave="socioFirma"]';

export const espera = recorrido({ nombre: 'espera' }, async marco => {
  const { js, dice, panel, pon, clicEn } = marco;
  pon(deGente, { caso: 'gente' });
  // Two audits without a signer are enough to have the row that asks who signs them.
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
    // The question is opened, photographed and then answered with the button that isn't the
    // accented one. Only the pass with a suffix gets here, so the other leaves the row untouched.
    await clicEn(`${FILA} button`);
    await pantalla(marco, 'espera-firma', `¿La firmas tú: “${EMPRESA}`, sufijo);
    await clicEn(`${FILA} .pregunta-quita button:not(.boton-acento)`);
  });

  // Both changes carry today's date, so nothing but their content keeps them apart.
  const hoy = new Date().toISOString();
  // The base for both examples: a signature the person no longer has, with who took it and the
  // reason.
  const relevo = {
    que: 'firma',
    ejercicio: '2027',
    deja: true,
    antes: 'Laura Medina',
    ahora: 'Julián Ortega',
    quien: 'Ana Solís',
    razon: 'Laura lleva ahora a los clientes del norte',
    cuando: hoy,
  } as const;
  // The second differs in `que`, `deja`, the names and the reason, so `deQue` doesn't join them
  // and two notices come out: one of something lost and one of something gained.
  pon(deLaNube, {
    relevos: [
      { ...relevo, id: '1', auditoria: EMPRESA },
      {
        ...relevo,
        id: '2',
        auditoria: 'Servicios Modelo',
        que: 'encargado',
        ejercicio: null,
        deja: false,
        antes: 'Mariana Cordero',
        ahora: 'Laura Medina',
        quien: 'Rosa Peña',
        razon: null,
      },
    ],
  });
  await js('revisarEsperaCuenta()');
  await enLasDos(marco, async sufijo => {
    await js(cual => document.querySelector(cual)!.scrollIntoView({ block: 'center' }), RELEVO);
    await pantalla(marco, 'espera-relevos', 'Ya no firmas', sufijo);
  });
  await clicEn(`${RELEVO} button`);
  // There were two notices and one was dismissed. One must remain: zero would mean that the button
  // took both, and two that it took none.
  const quedan = await js(cual => document.querySelectorAll(cual).length, RELEVO);
  dice(quedan === 1, 'cada cambio se dice una vez');
});
