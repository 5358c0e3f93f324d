// Buscar en todo Varemo: la hoja recién abierta, con lo hallado y sin nada que mostrar.
import { type Escena, enLasDos } from '../escena.ts';

export const buscar: Escena = {
  nombre: 'buscar',
  tomar: corrida =>
    enLasDos(corrida, async sufijo => {
      const { js, foto, aire, controles, app } = corrida;
      const escribir = async (texto: string) => {
        await js(`document.getElementById('buscar-caja').select()`);
        await app.ventana.escribir(texto);
      };
      await js(`abrirBuscar()`);
      await foto(`buscar${sufijo}`);
      await escribir('ficha');
      await foto(`buscar-hallado${sufijo}`);
      await aire(`Buscar, con lo hallado${sufijo && ', en la ventana chica'}`);
      await controles(`Buscar${sufijo && ', en la ventana chica'}`);
      await escribir('zzzz');
      await foto(`buscar-sin-nada${sufijo}`);
      await js(`document.getElementById('buscar-cerrar').click()`);
    }),
};
