// El glosario: todas las palabras de Varemo, en orden, y lo que se busca entre ellas.
import { crearDice, type Escena, enLasDos } from '../escena.ts';

export const glosario: Escena = {
  nombre: 'glosario',
  async tomar(corrida) {
    const { js, foto, aire, app } = corrida;
    const dice = crearDice('glosario');
    await enLasDos(corrida, async sufijo => {
      await js(`document.getElementById('glosario-boton').click()`);
      const { terminos, estado } = await js(() => ({
        terminos: [...document.querySelectorAll('#glosario-lista dt')].map(
          t => t.textContent ?? '',
        ),
        estado: document.getElementById('glosario-estado')?.textContent ?? '',
      }));
      if (!sufijo)
        dice(
          terminos.length > 0 &&
            estado === `${terminos.length} palabras de Varemo` &&
            terminos.join() ===
              terminos.toSorted((a, b) => a.localeCompare(b, 'es', { sensitivity: 'base' })).join(),
          `Ajustes › Glosario: las ${terminos.length}, en orden alfabético`,
        );
      await aire(`El glosario${sufijo && ', en la ventana chica'}`);
      await foto(`glosario${sufijo}`);
      await js(`document.getElementById('glosario-buscar').focus()`);
      await app.ventana.escribir('papel');
      await foto(`glosario-buscado${sufijo}`);
      await js(`document.getElementById('glosario-cerrar').click()`);
    });
  },
};
