// Tu cuenta: su renglón en la barra lateral y su hoja, con las partes que le tocan a la persona.
import { crearDice, type Escena, enLasDos, lee, pantalla } from '../escena.ts';

export const cuenta: Escena = {
  nombre: 'cuenta',
  async tomar(corrida) {
    const { js, esperaHoja } = corrida;
    const renglon = (await lee(js, '#cuenta-boton'))?.texto ?? '';
    crearDice('cuenta')(
      renglon.startsWith('Tu cuenta'),
      `“Tu cuenta” va en Ajustes, con su renglón: ${renglon}`,
    );
    await enLasDos(corrida, async sufijo => {
      await js(`document.getElementById('cuenta-boton').click()`);
      await esperaHoja('cuenta');
      await pantalla(corrida, 'tu-cuenta', 'Tu cuenta', sufijo);
      await js(`document.getElementById('cuenta-cerrar').click()`);
    });
  },
};
