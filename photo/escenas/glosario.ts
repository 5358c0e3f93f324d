// El glosario: todas las palabras de Varemo, en orden, y lo que se busca entre ellas.
import { crearDice, type Escena, enLasDos, lee, pantalla } from '../escena.ts';

export const glosario: Escena = {
  nombre: 'glosario',
  tomar: corrida =>
    enLasDos(corrida, async sufijo => {
      const { js, app } = corrida;
      await js(`document.getElementById('glosario-boton').click()`);
      await pantalla(corrida, 'glosario', 'El glosario', sufijo);
      const [estado, terminos] = await js((): [string, string[]] => [
        document.getElementById('glosario-estado')?.textContent ?? '',
        [...document.querySelectorAll('#glosario-lista dt')].map(t => t.textContent ?? ''),
      ]);
      const enOrden = terminos.toSorted((a, b) =>
        a.localeCompare(b, 'es', { sensitivity: 'base' }),
      );
      crearDice('glosario')(
        terminos[0] === 'A fondo' &&
          terminos.join() === enOrden.join() &&
          estado === `${terminos.length} palabras de Varemo`,
        `Ajustes › Glosario: las ${terminos.length}, en orden alfabético`,
      );
      await js(`document.querySelector('#glosario .saltos button').click()`);
      const porQue = (await lee(js, '#globo'))?.texto ?? '';
      crearDice('globo')(
        porQue.includes('Ya estás hasta arriba.'),
        `un botón apagado dice por qué al picarlo: ${porQue}`,
      );
      await pantalla(corrida, 'globo', 'El globo de un botón apagado', sufijo);
      await js(`document.getElementById('glosario-buscar').focus()`);
      await app.ventana.escribir('papel');
      await pantalla(corrida, 'glosario-buscado', 'El glosario, con lo buscado', sufijo);
      await js(`document.getElementById('glosario-cerrar').click()`);
    }),
};
