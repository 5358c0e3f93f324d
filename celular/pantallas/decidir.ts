// La hoja donde se decide: qué se decide, lo que hay que saber antes y un botón que lo manda.
import { $, con, nodo, type Quiza } from '../../app/cimientos/piezas/renderer/nodo.ts';
import { conMayuscula } from '../../app/cimientos/texto/comun/fecha.ts';
import { olvidarBorrador, recordar, retomar } from '../marco/borradores.ts';
import { alSalir, mostrar, regresar } from '../marco/pantallas.ts';
import { decir, segundo } from '../marco/piezas.ts';
import { elOrigen } from './memoria.ts';

/** `pregunta`: todavía no sale nada, falta que lo diga otra vez. */
export type Respuesta = { listo: string } | { error: string } | { pregunta: string; si: string };

export interface Hoja {
  /** De qué auditoría es, arriba de todo. */
  de: { empresa: string; ejercicio?: string | number | null | undefined };
  titulo: string;
  cuerpo: readonly Quiza<string | HTMLElement>[];
  si: string;
  /** Lo que se puede o se tiene que escribir. */
  campo?: {
    /** Qué se contesta o se revisa: lo escrito no pasa a otra cosa con el mismo título. */
    deQue: string;
    etiqueta: string;
    lugar?: string;
    /** Lo que se dice si lo escrito no sirve; sin `sirve`, si no escribió nada. */
    falta?: string;
    sirve?: (texto: string) => boolean;
  };
  alSi: (texto: string, yaDijoQueSi: boolean) => Promise<Respuesta>;
  /** Lo otro que se puede hacer con lo mismo. */
  otra?: { texto: string; hacer: () => void };
}

let abierta: Hoja | null = null;
let yaDijoQueSi = false;
/** Dos toques seguidos no contestan una pregunta que nadie alcanzó a leer. */
const PARA_LEERLA = 400;
/** Lo escrito es de lo mismo sólo en la misma auditoría. */
const claveDe = ({ campo, de, titulo }: Hoja) =>
  JSON.stringify([de.empresa, de.ejercicio, titulo, campo?.deQue]);

/** Con qué se guarda lo escrito aquí, cifrado como lo de cada conteo: el celular cierra la página que deja de verse. */
const LO_ESCRITO = 'decisiones';

export async function retomarLoEscrito(): Promise<void> {
  const { escrito = {} } = await elOrigen().yaContado(LO_ESCRITO);
  for (const [clave, valores] of Object.entries(escrito)) retomar(clave, valores);
}

const pieza = <E extends HTMLElement>(id: string) => $<E>(`#decidir-${id}`)!;

function pintarBotones(acabo: boolean): void {
  pieza('si').hidden = acabo;
  // Lo que había que saber antes ya no hace falta.
  pieza('cuerpo').hidden = acabo;
  pieza('campo').hidden = acabo || !abierta?.campo;
  pieza('otra').hidden = acabo || !abierta?.otra;
  pieza('cancelar').textContent = acabo ? 'Listo' : 'Cancelar';
}

export function abrirHoja(hoja: Hoja): void {
  abierta = hoja;
  yaDijoQueSi = false;
  const { titulo, cuerpo, campo, otra, si } = hoja;
  pieza('titulo').textContent = titulo;
  pieza('cuerpo').replaceChildren(
    ...cuerpo.flatMap(una => (una ? [typeof una === 'string' ? nodo('p', '', una) : una] : [])),
  );
  pieza('etiqueta').textContent = campo?.etiqueta ?? '';
  const caja = pieza<HTMLTextAreaElement>('texto');
  const clave = claveDe(hoja);
  recordar(clave, [caja], valores => elOrigen().escribir(LO_ESCRITO, clave, valores));
  caja.placeholder = campo?.lugar ?? '';
  caja.readOnly = false;
  caja.hidden = !campo;
  pieza('si').textContent = si;
  pieza<HTMLButtonElement>('si').disabled = false;
  pieza<HTMLButtonElement>('cancelar').disabled = false;
  decir(pieza('mensaje'), '');
  pieza('otra').replaceChildren(...(otra ? [segundo(otra.texto, otra.hacer)] : []));
  pintarBotones(false);
  const { empresa, ejercicio } = hoja.de;
  mostrar('decidir', { titulo: [empresa || 'Decidir', ejercicio].filter(Boolean).join(', ') });
}

async function mandar(): Promise<void> {
  const hoja = abierta;
  const boton = pieza<HTMLButtonElement>('si');
  if (!hoja || boton.disabled || boton.hidden) return;
  const texto = pieza<HTMLTextAreaElement>('texto').value.replace(/\s+/g, ' ').trim();
  const { falta, sirve = Boolean } = hoja.campo ?? {};
  if (falta && !sirve(texto)) return decir(pieza('mensaje'), falta, 'error');
  boton.disabled = true;
  // Ya va saliendo: de aquí no se detiene, se retira en «Decisiones».
  pieza<HTMLButtonElement>('cancelar').disabled = true;
  // Lo que escribiera mientras sale se perdería.
  pieza<HTMLTextAreaElement>('texto').readOnly = true;
  const origen = elOrigen();
  const dicho = await hoja
    .alSi(texto, yaDijoQueSi)
    .catch((): Respuesta => ({ error: 'No se pudo mandar; intenta otra vez.' }));
  // Aunque ya no la vea: lo que salió no se vuelve a escribir.
  if ('listo' in dicho) {
    olvidarBorrador(claveDe(hoja));
    void origen.escribir(LO_ESCRITO, claveDe(hoja), []);
  }
  if (abierta !== hoja) return;
  boton.disabled = false;
  pieza<HTMLButtonElement>('cancelar').disabled = false;
  pieza<HTMLTextAreaElement>('texto').readOnly = false;
  if ('error' in dicho) return decir(pieza('mensaje'), dicho.error, 'error');
  if ('pregunta' in dicho) {
    yaDijoQueSi = true;
    boton.textContent = dicho.si;
    boton.disabled = true;
    setTimeout(() => {
      if (abierta === hoja) boton.disabled = false;
    }, PARA_LEERLA);
    decir(pieza('mensaje'), dicho.pregunta);
    // La pregunta lo empujó, quizá hasta donde no se ve.
    return boton.scrollIntoView({ block: 'nearest' });
  }
  pieza<HTMLTextAreaElement>('texto').value = '';
  decir(pieza('mensaje'), dicho.listo);
  pintarBotones(true);
}

/** Cómo le llega a la compu que la lleva. */
export const comoLlega = (quien: string, enLinea: boolean | undefined): string =>
  enLinea === false
    ? `${conMayuscula(quien)} está apagada: llega cuando se prenda.`
    : `${conMayuscula(quien)} la aplica en cuanto la reciba.`;

export const yaSalio = (quien: string, enLinea: boolean | undefined, sinRed?: boolean): string => {
  if (sinRed) return 'Guardado: sale solo en cuanto haya señal.';
  return enLinea === false
    ? `Mandado: llega cuando se prenda ${quien}.`
    : `Mandado: ${quien} la aplica en cuanto la reciba.`;
};

/** Lo que dijo el asistente, aparte de lo que dice la página. */
export const recomendado = (texto: string, etiqueta = 'Recomienda: '): HTMLElement =>
  con(nodo('div', 'aparte'), con(nodo('p'), etiqueta && nodo('strong', '', etiqueta), texto));

export function prepararDecidir(): void {
  $('#decidir-forma')!.addEventListener('submit', e => {
    e.preventDefault();
    void mandar();
  });
  pieza('cancelar').addEventListener('click', regresar);
  alSalir('decidir', () => {
    abierta = null;
  });
}
