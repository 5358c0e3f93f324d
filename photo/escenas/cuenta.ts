// Tu cuenta, con las partes que ya tiene.
import { crearDice, type Escena, enLasDos } from '../escena.ts';

export const cuenta: Escena = {
  nombre: 'cuenta',
  async tomar(corrida) {
    const { js, foto, aire, controles, esperaHoja } = corrida;
    const renglon = await js<string>(`document.getElementById('cuenta-boton').innerText`);
    crearDice('cuenta')(
      renglon.startsWith('Tu cuenta'),
      `“Tu cuenta” va en Ajustes, con su renglón: ${renglon.replace(/\s+/g, ' ')}`,
    );
    await enLasDos(corrida, async sufijo => {
      await js(`document.getElementById('cuenta-boton').click()`);
      await esperaHoja('cuenta');
      await foto(`tu-cuenta${sufijo}`);
      await aire(`Tu cuenta${sufijo && ', en la ventana chica'}`);
      await controles(`Tu cuenta${sufijo && ', en la ventana chica'}`);
      await js(() => {
        for (const parte of document.querySelectorAll<HTMLElement>('#cuenta .parte-boton'))
          parte.click();
      });
      await foto(`tu-cuenta-abierta${sufijo}`);
      await js(`document.getElementById('cuenta-cerrar').click()`);
    });
  },
};
