// «El expediente de Varemo»: su estado, lo que trae y cómo decide el despacho.

import { crearDice, type Escena, enLasDos, pantalla } from '../../../photo/escena.ts';
import { enSuParte } from '../../../photo/parte_cuenta.ts';
import { foto as elExpediente } from './principal/ejemplo.ts';

const TITULO = 'El expediente de Varemo';
const SUYA = '.parte-hoja:has(.expediente-estado)';

export const expediente: Escena = {
  nombre: 'expediente',
  abierta: true,
  async tomar(corrida) {
    const dice = crearDice('expediente');
    const { app, clicEn } = corrida;
    await enLasDos(corrida, sufijo =>
      enSuParte(corrida, TITULO, 'Por aprobar la 0.1.0', async () => {
        await pantalla(corrida, 'expediente', '12 comparados con tu equipo', sufijo);
        await clicEn(`${SUYA} .bloque-botones .boton-acento`);
        await clicEn(`${SUYA} .pregunta-quita .boton-acento`);
        await pantalla(corrida, 'expediente-decidir', 'Escribe tu conclusión', sufijo);
        await clicEn(`${SUYA} textarea`);
        await app.ventana.escribir('Revisé doce papeles contra los de mi equipo.');
        await clicEn(`${SUYA} .pregunta-quita .boton-acento`);
        await pantalla(corrida, 'expediente-aprobado', 'Guardado: tu despacho aprobó', sufijo);
        dice(elExpediente.aprobaciones.at(-1)?.version === '0.1.0', 'queda en el registro');
        elExpediente.comoSiempre();
      }),
    );
    await enSuParte(
      corrida,
      TITULO,
      'comparados con tu equipo',
      () => pantalla(corrida, 'expediente-de-todos', 'Sin comparar en las pruebas de Varemo'),
      'auxiliar',
    );
  },
};
