// «La capacitación»: los cursos de cada quien y lo que el despacho evalúa de su competencia.

import { crearDice, type Escena, enLasDos, hasta, pantalla } from '../../../photo/escena.ts';
import { enSuParte } from '../../../photo/parte_cuenta.ts';
import { foto as laCapacitacion } from './principal/ejemplo.ts';

const DE_TODOS = 'La capacitación de tu gente';
const PERSONA = '.capacitacion-persona';
const FORMA = '.capacitacion-forma:not([hidden])';

export const capacitacion: Escena = {
  nombre: 'capacitacion',
  abierta: true,
  async tomar(corrida) {
    const dice = crearDice('capacitacion');
    const { app, js, clicEn } = corrida;
    await enLasDos(corrida, sufijo =>
      enSuParte(corrida, DE_TODOS, 'Laura Medina (tú)', async () => {
        await pantalla(corrida, 'tu-cuenta-capacitacion', '24 horas en 2026', sufijo);
        await clicEn(`${PERSONA} .bloque-botones > .boton-texto`);
        await app.ventana.escribir('Consolidación de estados financieros');
        await clicEn(`${FORMA} [type="submit"]`);
        await pantalla(corrida, 'capacitacion-curso', 'Elige de qué fue.', sufijo);
        await clicEn(`${FORMA} [data-valor="auditoria"]`);
        await clicEn(`${FORMA} [type="submit"]`);
        await hasta(js, `document.querySelector('${PERSONA}').textContent.includes('Anotado.')`);
        const dicho = JSON.stringify(laCapacitacion.anotados.splice(0));
        dice(/"tema":"auditoria","fecha":"\d{4}-\d\d-01"}\]$/.test(dicho), `se anota ${dicho}`);
        await clicEn('.capacitacion-curso .peligro');
        await pantalla(corrida, 'capacitacion-quitar', '¿Quitar este curso?', sufijo);
      }),
    );
    await enSuParte(
      corrida,
      DE_TODOS,
      'Evaluar su competencia',
      async () => {
        await clicEn(`${PERSONA}:nth-child(2) .bloque-botones > :last-child`);
        await pantalla(corrida, 'capacitacion-evaluar', 'Queda con tu nombre y la fecha de hoy.');
      },
      'socio',
    );
    await enSuParte(
      corrida,
      'Tu capacitación',
      'Anotar un curso',
      () => pantalla(corrida, 'capacitacion-de-uno', 'Anota tus cursos: el despacho los usa'),
      'auxiliar',
    );
  },
};
