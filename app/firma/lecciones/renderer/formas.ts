// Las dos formas: las lecciones del equipo y lo que contestó el cliente. Lo escrito se queda ahí si algo no sale.
import { paraDecirDespues } from '../../../asistente/chat/renderer/mensajes/despues.ts';
import { enEsta, laQueSeVe, miNombre } from '../../../cimientos/panel/renderer/en_esta.ts';
import { llaveDe } from '../../../cimientos/piezas/comun/borradores.ts';
import { almacen } from '../../../cimientos/piezas/renderer/almacen.ts';
import {
  campoTexto,
  mensajeDeForma,
  rotulo,
  sinCambios,
} from '../../../cimientos/piezas/renderer/campos/formas.ts';
import { opcionesSimples } from '../../../cimientos/piezas/renderer/campos/opciones.ts';
import {
  camposDe,
  formaConBorrador,
  hayBorrador,
} from '../../../cimientos/piezas/renderer/hojas/borradores.ts';
import { boton, con, nodo } from '../../../cimientos/piezas/renderer/nodo.ts';
import { decirEn } from '../../../cimientos/piezas/renderer/un_momento.ts';
import { varemo } from '../../../cimientos/puente/renderer/puente.ts';
import {
  LARGO,
  type Lecciones,
  type LessonsRecord,
  type LoQueSeAnota,
  type Pregunta,
} from '../comun/puente.ts';

const DEL_1_AL_5 = [1, 2, 3, 4, 5].map(valor => ({ valor, texto: String(valor) }));

function caja(lugar: string, etiqueta = lugar, dice = ''): HTMLTextAreaElement {
  const suya = nodo('textarea', 'campo');
  Object.assign(suya, { rows: 2, placeholder: lugar, maxLength: LARGO, value: dice });
  suya.ariaLabel = etiqueta;
  return suya;
}

type SinQuien<T> = T extends unknown ? Omit<T, 'trabajo' | 'quien'> : never;

interface Forma {
  campos: readonly HTMLElement[];
  /** Los que se llenan: lo que no se guardó sigue ahí después de ver otra auditoría. */
  cajas: readonly HTMLElement[];
  /** De quién es el nombre. */
  quien: string;
  guarda: HTMLButtonElement;
  /** Null si le falta algo. */
  leer: () => SinQuien<LoQueSeAnota> | null;
  falta: string;
  hecho: string;
  /** Donde se dice que quedó: sigue ahí aunque la forma se haga otra vez. */
  mensaje: HTMLElement;
  alAnotar: () => void;
}

function armar({ campos, cajas, quien, guarda, leer, falta, hecho, mensaje, alAnotar }: Forma) {
  const nombre = campoTexto('Tu nombre, para anotar quién', quien, 120);
  nombre.value = miNombre();
  guarda.type = 'submit';
  const { renglon, decir } = mensajeDeForma();
  const forma = con(nodo('form', 'lecciones-forma'), ...campos, nombre, renglon, guarda);
  forma.noValidate = true;
  const { leer: loQueDicen, poner } = camposDe(...cajas);
  const borrador = formaConBorrador(forma, llaveDe(quien, laQueSeVe()), {
    leer: loQueDicen,
    // Donde no llegó a escribir se queda lo que ya se anotó, quizá en otra compu.
    poner: escrito => poner(loQueDicen().map((hay, i) => escrito[i] || hay)),
  });

  async function anotar(): Promise<void> {
    const dicho = leer();
    const suyo = nombre.value.trim();
    if (!dicho || suyo.length < 2) return decir(falta, true);
    const pedido = { ...dicho, ...enEsta(), quien: suyo } as LoQueSeAnota;
    const siYaSeFue = paraDecirDespues();
    guarda.disabled = true;
    const soltar = sinCambios(forma);
    const fue = await varemo
      .anotarLecciones(pedido)
      .catch(() => ({ error: 'No se pudo; intenta otra vez.' }));
    soltar();
    guarda.disabled = false;
    if ('ok' in fue) borrador.quitar();
    // Lo que salga en una auditoría no se dice en otra; y quien se fue y regresó ya ve otra forma.
    const sigue = laQueSeVe() === pedido.trabajo;
    if ('error' in fue)
      return sigue && forma.isConnected
        ? decir(fue.error, true)
        : siYaSeFue(`No quedó anotado lo que escribiste. ${fue.error}`);
    if (!sigue) return;
    almacen.setItem('varemo-quien', suyo);
    decir('');
    decirEn(mensaje, hecho);
    alAnotar();
  }
  forma.addEventListener('submit', suceso => {
    suceso.preventDefault();
    void anotar();
  });
  return forma;
}

const LAS_ANOTA = 'Quién las anota';
const LO_ANOTA = 'Quién lo anota';
const aMedias = (quien: string) => hayBorrador(llaveDe(quien, laQueSeVe()));
export const leccionesAMedias = (): boolean => aMedias(LAS_ANOTA);
export const opinionAMedias = (): boolean => aMedias(LO_ANOTA);

type Donde = Pick<Forma, 'mensaje' | 'alAnotar'>;

export function formaLecciones(ya: Lecciones | null, donde: Donde): HTMLFormElement {
  const bien = caja('Qué salió bien', undefined, ya?.bien);
  const mal = caja('Qué no salió bien', undefined, ya?.mal);
  const cambiar = caja('Qué se cambia para el año que sigue', undefined, ya?.cambiar);
  const campos = [bien, mal, cambiar];
  return armar({
    campos,
    cajas: campos,
    quien: LAS_ANOTA,
    ...donde,
    guarda: boton('boton-acento', 'Guardar las lecciones'),
    falta: 'Escribe las tres y tu nombre.',
    hecho: 'Guardadas: se leen al arrancar el año que sigue.',
    leer: () =>
      campos.some(({ value }) => value.trim().length < 3)
        ? null
        : { que: 'lecciones', bien: bien.value, mal: mal.value, cambiar: cambiar.value },
  });
}

export function formaRespuestas(
  { opinion: ya, preguntas }: Pick<LessonsRecord, 'opinion' | 'preguntas'>,
  donde: Donde,
): HTMLFormElement {
  const suyas = Object.entries(preguntas).map(([cual, texto]) => ({
    cual,
    texto,
    riel: opcionesSimples(texto, DEL_1_AL_5, ya?.[cual as Pregunta]),
  }));
  const comentario = caja('Su comentario, si lo dejó', 'Su comentario', ya?.comentario);
  return armar({
    campos: [...suyas.flatMap(({ texto, riel }) => [rotulo(texto), riel]), comentario],
    cajas: [...suyas.map(({ riel }) => riel), comentario],
    quien: LO_ANOTA,
    ...donde,
    guarda: boton('boton-vidrio', 'Anotar lo que contestó'),
    falta: 'Escoge las tres respuestas, del 1 al 5, y escribe tu nombre.',
    hecho: 'Anotado.',
    leer() {
      const dichas = suyas.map(({ cual, riel }) => [cual, riel.valor()] as const);
      if (dichas.some(([, valor]) => valor === null)) return null;
      const notas = Object.fromEntries(dichas) as Record<Pregunta, number>;
      return { que: 'respuestas', ...notas, comentario: comentario.value };
    },
  });
}
