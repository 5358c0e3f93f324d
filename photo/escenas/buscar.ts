// Buscar en todo Varemo: la hoja recién abierta, con lo hallado y sin nada que mostrar.
import { conLateral, type Escena, enHoja, enLasDos, pantalla } from '../escena.ts';

export const buscar: Escena = {
  nombre: 'buscar',
  tomar: corrida =>
    enLasDos(corrida, sufijo =>
      conLateral(corrida, () =>
        enHoja(corrida, '#buscar-boton', 'buscar', async () => {
          const { js, app, clicEn } = corrida;
          const escribir = async (texto: string) => {
            await clicEn('#buscar-caja');
            await js(`document.getElementById('buscar-caja').select()`);
            await app.ventana.escribir(texto);
          };
          await pantalla(corrida, 'buscar', 'Todo Varemo', sufijo);
          await escribir('ficha');
          await pantalla(corrida, 'buscar-hallado', 'Ficha', sufijo);
          await escribir('zzzz');
          await pantalla(corrida, 'buscar-sin-nada', 'zzzz', sufijo);
        }),
      ),
    ),
};
