// A la persona le quitaron el acceso: el aviso del panel, y el globo que dice por qué un botón está apagado.
import { conAuditorias, DEL_DESPACHO } from '../ejemplos.ts';
import { crearDice, type Escena, enLasDos, pantalla } from '../escena.ts';

export const acceso: Escena = {
  nombre: 'acceso',
  async tomar(corrida) {
    const { js } = corrida;
    await conAuditorias(js, DEL_DESPACHO);
    await enLasDos(corrida, async sufijo => {
      await js(() =>
        window.pintarSinAcceso({
          sinAcceso: true,
          error: 'Laura Medina, que administra la cuenta de tu despacho, te quitó el acceso.',
        }),
      );
      await pantalla(corrida, 'sin-acceso', 'Sin acceso al despacho', sufijo);
      const globo = await js(() => {
        const nueva = document.getElementById('nueva-auditoria')!;
        if (nueva.hidden) return null;
        nueva.click();
        return document.getElementById('globo')!.textContent;
      });
      if (globo !== null) {
        crearDice('globo')(
          globo.includes('Ya no tienes acceso'),
          'un botón apagado dice por qué al picarlo',
        );
        await pantalla(corrida, 'sin-acceso-globo', 'Por qué está apagado', sufijo);
      }
      await js(() => window.pintarSinAcceso({}));
    });
    await conAuditorias(js, []);
  },
};
