// A la persona le quitaron el acceso a su despacho: el panel lo dice y el chat también.
import { conAuditorias, DEL_DESPACHO } from '../ejemplos.ts';
import { type Escena, enLasDos, pantalla } from '../escena.ts';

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
      await pantalla(corrida, 'sin-acceso', 'te quitó el acceso', sufijo);
      await js(() => window.pintarSinAcceso({}));
    });
    await conAuditorias(js, []);
  },
};
