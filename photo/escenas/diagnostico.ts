// «Mandar diagnóstico»: lo que va a salir, abierto desde lo que falló, y su folio.
import { foto } from '../../app/soporte/respaldos/principal/ejemplo.ts';
import { conLateral, type Escena, enHoja, enLasDos, hasta, pantalla } from '../escena.ts';

export const elDiagnostico: Escena = {
  nombre: 'diagnostico',
  async tomar(corrida) {
    const { js, clicEn } = corrida;
    foto.caso = 'sin_escribir';
    await enLasDos(corrida, sufijo =>
      conLateral(corrida, () =>
        enHoja(corrida, '#respaldo-boton', 'respaldo', async () => {
          await clicEn('.respaldo-diagnostico');
          await hasta(js, `!document.querySelector('#diagnostico-mandar').disabled`);
          await pantalla(corrida, 'diagnostico', 'No se pudo guardar el respaldo', sufijo);
          await clicEn('#diagnostico-mandar');
          await hasta(js, `!!document.querySelector('#diagnostico-resultado .folio')`);
          await pantalla(corrida, 'diagnostico-folio', 'Recibido, D-7F3A9C', sufijo);
          // Ahora sólo la cierra, y abajo sigue la del respaldo.
          await clicEn('#diagnostico-mandar');
        }),
      ),
    );
    foto.caso = 'al_dia';
    await js(`pintarBotonRespaldo({ detalle: 'El de esta compu' })`);
  },
};
