// Apariencia: el tamaño de toda la app, con un clic y con el teclado, y dos cielos.
import { crearDice, type Escena, enHoja, hasta } from '../escena.ts';

interface Tamanos {
  zoom: number;
  botones: [texto: string, elegido: string | null][];
  sobra: number;
}

export const apariencia: Escena = {
  nombre: 'apariencia',
  async tomar(corrida) {
    const { js, foto, aire, tecla, clicEn } = corrida;
    const dice = crearDice('letra');
    /** Lo que se ve cuando la app llega a ese tamaño. */
    const leer = async (zoom: number) => {
      await hasta(js, `Math.round(devicePixelRatio * 100) === ${zoom}`);
      await js('fotografo.esperarPintado()');
      return js(
        (): Tamanos => ({
          zoom: Math.round(devicePixelRatio * 100),
          botones: [...document.querySelectorAll('#letra-tamano button')].map(b => [
            (b.textContent ?? '').trim(),
            b.getAttribute('aria-checked'),
          ]),
          sobra: document.documentElement.scrollWidth - innerWidth,
        }),
      );
    };
    const TAMANOS = ['Normal', 'Grande', 'Más grande'];
    const elegir = (cual: string) =>
      clicEn(`#letra-tamano button:nth-of-type(${TAMANOS.indexOf(cual) + 1})`);
    const elegido = ({ botones }: Tamanos) => botones.find(([, si]) => si === 'true')?.[0];

    await enHoja(corrida, '#apariencia-boton', 'apariencia', async () => {
      await foto('apariencia');
      let t = await leer(115);
      dice(
        t.zoom === 115 &&
          elegido(t) === 'Grande' &&
          t.botones.map(([texto]) => texto).join() === TAMANOS.join(),
        `en Ajustes › Apariencia, «Tamaño de toda la app»: Normal, Grande (la de siempre, ${t.zoom} %) y Más grande`,
      );
      await elegir('Más grande');
      t = await leer(130);
      dice(
        t.zoom === 130 && elegido(t) === 'Más grande' && t.sobra <= 0,
        `«Más grande»: toda la app crece (${t.zoom} %) y no se pasa a lo ancho`,
      );
      await aire('Ajustes › Apariencia, con la letra Más grande');
      await foto('letra-mas-grande');

      await tecla('-');
      t = await leer(115);
      dice(
        t.zoom === 115 && elegido(t) === 'Grande',
        `⌘ − la achica a la de al lado (${t.zoom} %) y el ajuste lo dice`,
      );
      await tecla('-');
      await tecla('-');
      t = await leer(100);
      dice(
        t.zoom === 100 && elegido(t) === 'Normal',
        `⌘ − otra vez, Normal (${t.zoom} %), y no baja de ahí`,
      );
      await tecla('0');
      t = await leer(115);
      dice(
        t.zoom === 115 && elegido(t) === 'Grande',
        `⌘ 0 la regresa a Grande, la de siempre (${t.zoom} %)`,
      );
      await tecla('=');
      t = await leer(130);
      dice(t.zoom === 130, `⌘ + (o ⌘ =, en un teclado en inglés) la crece (${t.zoom} %)`);
      await elegir('Grande');
      await leer(115);

      await js(() => {
        window.guardarCielo({ fase: 'atardecer', clima: 'lluvia' });
        window.pintarApariencia();
      });
      await foto('apariencia-lluvia');
    });
    await foto('cielo-lluvia');
    await js(() => {
      window.guardarCielo({ fase: 'dia', clima: 'nublado' });
      window.pintarApariencia();
    });
    await foto('cielo-nublado');
    await js(() => {
      window.guardarCielo({ fase: 'auto', clima: 'despejado' });
      window.pintarApariencia();
    });
  },
};
