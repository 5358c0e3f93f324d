// Apariencia: el tamaño de toda la app, con un clic y con el teclado, y dos cielos.
import { enHoja } from '../escena.ts';
import { type Marco, recorrido } from '../marco.ts';
import { platicar } from '../respuesta.ts';

const TAMANOS = ['Normal', 'Grande', 'Más grande'];

/** «Tamaño de la letra»: crece lo que se lee, y los botones se quedan igual. */
async function lasLetras(marco: Marco): Promise<void> {
  const { js, dice, clicEn, aire, foto } = marco;
  await platicar(
    marco,
    '¿Cómo vamos con bancos?',
    'Ya quedó la revisión de bancos: cuadra al centavo. Falta el arqueo de la caja chica del 30 de septiembre.',
  );
  const elegir = (n: number) =>
    enHoja(marco, '#apariencia-boton', 'apariencia', () =>
      clicEn(`#letra-texto button:nth-of-type(${n})`),
    );
  const vistas: { cual: string; letra: number; boton: number }[] = [];
  for (const [i, cual] of TAMANOS.entries()) {
    await elegir(i + 1);
    vistas.push(
      await js(() => {
        const burbuja = [...document.querySelectorAll('#mensajes .burbuja.suya')].at(-1)!;
        return {
          cual: document.querySelector('#letra-texto [aria-checked="true"]')!.textContent!.trim(),
          letra: Number.parseFloat(getComputedStyle(burbuja).fontSize),
          boton: document.querySelector<HTMLElement>('#enviar')!.offsetWidth,
        };
      }),
    );
    await aire(`la letra ${cual}`);
    await foto(`q3-letra-${['normal', 'grande', 'mas'][i]}`);
  }
  const [normal, grande, mas] = vistas;
  dice(
    vistas.map(({ cual }) => cual).join() === TAMANOS.join() &&
      Math.abs(normal!.letra - 16.5) < 0.1 &&
      normal!.letra < grande!.letra &&
      grande!.letra < mas!.letra &&
      vistas.every(({ boton }) => boton === normal!.boton),
    `sólo crece lo que se lee, y los botones se quedan igual ${JSON.stringify(vistas)}`,
  );
  await elegir(1);
}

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
  await lasLetras(marco);
});
