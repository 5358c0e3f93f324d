// Apariencia: el tamaño de toda la app, con un clic y con el teclado, y dos cielos.
import { enHoja } from '../escena.ts';
import { recorrido } from '../marco.ts';

const TAMANOS = ['Normal', 'Grande', 'Más grande'];

export const apariencia = recorrido({ nombre: 'apariencia', etiqueta: 'letra' }, async marco => {
  const { js, dice, panel, foto, revisa, tecla, clicEn, hasta } = marco;
  /** Lo que se ve cuando la app llega a ese tamaño. */
  const leer = async (zoom: number) => {
    await hasta(`Math.round(devicePixelRatio * 100) === ${zoom}`);
    await js('fotografo.esperarPintado()');
    return js(() => {
      const botones = [...document.querySelectorAll('#letra-tamano button')];
      return {
        zoom: Math.round(devicePixelRatio * 100),
        tamanos: botones.map(uno => uno.textContent!.trim()).join(),
        elegido: botones
          .filter(uno => uno.ariaChecked === 'true')
          .map(uno => uno.textContent!.trim())
          .join(),
        sobra: document.documentElement.scrollWidth - innerWidth,
      };
    });
  };
  const elegir = (cual: string) =>
    clicEn(`#letra-tamano button:nth-of-type(${TAMANOS.indexOf(cual) + 1})`);
  const cielo = (fase: 'auto' | 'atardecer' | 'dia', clima: 'despejado' | 'lluvia' | 'nublado') =>
    js(
      como => {
        window.guardarCielo(como);
        window.pintarApariencia();
      },
      { fase, clima },
    );

  await panel();
  await enHoja(marco, '#apariencia-boton', 'apariencia', async () => {
    await revisa('Ajustes › Apariencia');
    await foto('apariencia');
    let t = await leer(115);
    dice(
      t.zoom === 115 && t.elegido === 'Grande' && t.tamanos === TAMANOS.join(),
      `en Ajustes › Apariencia, «Tamaño de toda la app»: Normal, Grande (la de siempre, ${t.zoom} %) y Más grande`,
    );
    await elegir('Más grande');
    t = await leer(130);
    dice(
      t.zoom === 130 && t.elegido === 'Más grande' && t.sobra <= 0,
      `«Más grande»: toda la app crece (${t.zoom} %) y no se pasa a lo ancho`,
    );
    await revisa('Ajustes › Apariencia, con la letra Más grande');
    await foto('letra-mas-grande');

    await tecla('-');
    t = await leer(115);
    dice(
      t.zoom === 115 && t.elegido === 'Grande',
      `⌘ − la achica a la de al lado (${t.zoom} %) y el ajuste lo dice`,
    );
    await tecla('-');
    await tecla('-');
    t = await leer(100);
    dice(
      t.zoom === 100 && t.elegido === 'Normal',
      `⌘ − otra vez, Normal (${t.zoom} %), y no baja de ahí`,
    );
    await tecla('0');
    t = await leer(115);
    dice(
      t.zoom === 115 && t.elegido === 'Grande',
      `⌘ 0 la regresa a Grande, la de siempre (${t.zoom} %)`,
    );
    await tecla('=');
    t = await leer(130);
    dice(t.zoom === 130, `⌘ + (o ⌘ =, en un teclado en inglés) la crece (${t.zoom} %)`);
    await elegir('Grande');
    await leer(115);

    await cielo('atardecer', 'lluvia');
    await foto('apariencia-lluvia');
  });
  await foto('cielo-lluvia');
  await cielo('dia', 'nublado');
  await foto('cielo-nublado');
  await cielo('auto', 'despejado');
});
