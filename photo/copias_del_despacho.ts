// «Del despacho» como lo recorre una persona: la lista, la copia de una auditoría y sus papeles.
import type { Marco } from './marco.ts';

const LISTA = `(tabla => !tabla.ariaBusy && tabla.querySelector('.fila-despacho, .despacho-vacia'))(
  document.querySelector('#despacho-tabla'))`;

/** Entra con su botón del lateral y espera a que la lista esté al día. */
export async function entrarAlDespacho({ clicEn, hasta }: Marco): Promise<void> {
  await clicEn('#del-despacho');
  await hasta(LISTA);
}

/** Regresa a la lista desde donde se esté. */
export async function volverAlDespacho({ js, hasta }: Marco): Promise<void> {
  await js('abrirDespacho().then(() => null)');
  await hasta(LISTA);
}

/** Abre la copia de la auditoría que empieza con ese nombre. */
export async function abrirSuCopia({ js, clicEn, hasta }: Marco, empresa: string): Promise<void> {
  const clave = await js(
    cual =>
      [...document.querySelectorAll<HTMLElement>('.fila-despacho')].find(una =>
        una.querySelector('.despacho-titulo')!.textContent!.startsWith(cual),
      )?.dataset.clave ?? cual,
    empresa,
  );
  await clicEn(`.fila-despacho[data-clave="${clave}"]`);
  await hasta(`document.body.matches('.solo-ver') && !document.querySelector('.fila-despacho[aria-busy]')
    && document.querySelector('#visor-titulo').textContent.startsWith(${JSON.stringify(empresa)})`);
}

/** Abre una sección del panel y la pone arriba. */
export async function abrirSeccion({ js, clicEn }: Marco, id: string): Promise<void> {
  await clicEn(`#${id} .plegable-boton[aria-expanded="false"]`);
  await js(cual => document.getElementById(cual)!.scrollIntoView({ block: 'start' }), id);
}

/** El renglón de un papel en su rubro: qué dice, qué botones ofrece y sus pastillas en azul. */
export const papelDelRubro = ({ js }: Marco, nombre: string) =>
  js(cual => {
    const suyo = [...document.querySelectorAll('#papeles .papel')].find(
      uno => uno.querySelector('.nombre-papel')?.textContent === cual,
    );
    suyo?.scrollIntoView({ block: 'center' });
    return {
      texto: suyo?.textContent ?? '',
      botones: [...(suyo?.querySelectorAll('button') ?? [])]
        .filter(uno => uno.checkVisibility())
        .map(uno => uno.textContent!),
      azules: suyo?.querySelectorAll('.pedido-chip.azul').length ?? 0,
    };
  }, nombre);

/** Pica un botón de ese papel y, si pregunta antes, dice que sí. */
export async function picarPapel(
  { js, hasta }: Marco,
  nombre: string,
  boton: string,
  pregunta = false,
): Promise<void> {
  await js(
    (cual, rotulo) => {
      const suyo = [...document.querySelectorAll('#papeles .papel')].find(
        uno => uno.querySelector('.nombre-papel')?.textContent === cual,
      );
      [...(suyo?.querySelectorAll('button') ?? [])]
        .find(uno => uno.textContent === rotulo)
        ?.click();
    },
    nombre,
    boton,
  );
  if (pregunta) await hasta(`siDeLaPregunta()`);
}
