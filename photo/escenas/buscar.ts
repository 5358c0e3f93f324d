// Buscar en todo Varemo: la hoja recién abierta, con lo hallado y sin nada que mostrar.
import { type Escena, enLasDos, pantalla } from '../escena.ts';

export const buscar: Escena = {
  nombre: 'buscar',
  tomar: corrida =>
    enLasDos(corrida, async sufijo => {
      const { js, app } = corrida;
      const escribir = async (texto: string) => {
        await js(`document.getElementById('buscar-caja').select()`);
        await app.ventana.escribir(texto);
      };
      await js('abrirBuscar()');
      await pantalla(corrida, 'buscar', 'Buscar', sufijo);
      await escribir('ficha');
      await pantalla(corrida, 'buscar-hallado', 'Buscar, con lo hallado', sufijo);
      await escribir('zzzz');
      await pantalla(corrida, 'buscar-sin-nada', 'Buscar, sin nada hallado', sufijo);
      await js(`document.getElementById('buscar-cerrar').click()`);
    }),
};
