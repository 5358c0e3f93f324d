// El glosario: todas las palabras de Varemo, en orden, y lo que se busca entre ellas.
import { conLateral, crearDice, type Escena, enHoja, enLasDos, lee, pantalla } from '../escena.ts';

export const glosario: Escena = {
  nombre: 'glosario',
  tomar: corrida =>
    enLasDos(corrida, sufijo =>
      conLateral(corrida, () =>
        enHoja(corrida, '#glosario-boton', 'glosario', async () => {
          const { js, app } = corrida;
          await pantalla(corrida, 'glosario', 'Las palabras que usa Varemo.', sufijo);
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
          await corrida.clicEn('#glosario .saltos button');
          const porQue = (await lee(js, '#globo'))?.texto ?? '';
          crearDice('globo')(
            porQue.includes('Ya estás hasta arriba.'),
            `un botón apagado dice por qué al picarlo: ${porQue}`,
          );
          await pantalla(corrida, 'globo', 'Ya estás hasta arriba.', sufijo);
          await corrida.clicEn('#glosario-buscar');
          await app.ventana.escribir('papel');
          await pantalla(corrida, 'glosario-buscado', 'Asistente que hace el papel', sufijo);
        }),
      ),
    ),
};
