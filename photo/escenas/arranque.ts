// Cómo abrió la ventana: su tamaño de letra, y cuándo y con qué color se enseña.
import { fondoDelCielo } from '../../app/cimientos/marco/comun/cielo.ts';
import { crearDice, type Escena } from '../escena.ts';

export const arranque: Escena = {
  nombre: 'arranque',
  async tomar({ app, js, espera }) {
    const { tamano, factor } = app.letra();
    const zoom = await js<number>('devicePixelRatio');
    crearDice('letra')(
      Math.abs(zoom - factor) < 0.001,
      `las fotos, con el tamaño de letra de siempre (${tamano}, ${Math.round(factor * 100)} %)`,
    );
    if (app.plataforma === 'win32') return;
    for (let vez = 0; vez < 150 && !app.lista(); vez++) await espera(100);
    const cielo = fondoDelCielo(app.hora).toUpperCase();
    crearDice('ventana')(
      app.lista() && !app.ventana.visible && app.ventana.opciones.fondo.toUpperCase() === cielo,
      `se enseña hasta que la página ya se pintó (ready-to-show) y su fondo mientras tanto es el del cielo a esa hora (${cielo})`,
    );
  },
};
