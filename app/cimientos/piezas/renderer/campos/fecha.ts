// Las fechas se escogen, no se escriben: el campo es un botón con el día en palabras que abre su mes
// ahí mismo. El campo original sigue en la página, escondido, con el valor.
import {
  mes as acomodar,
  conMayuscula,
  hoyIso,
  mover,
  sumarMeses,
  texto,
} from '../../../texto/comun/fecha.ts';
import { iconoEn } from '../comunes.ts';
import { adorno, boton, con, nodo } from '../nodo.ts';
import { preguntaQuita } from '../pregunta/pregunta.ts';

const SEMANA = ['L', 'M', 'X', 'J', 'V', 'S', 'D'];

export interface OpcionesFecha {
  /** El nombre del campo para quien no ve la pantalla. */
  etiqueta?: string;
  /** Corre al escoger un día o al borrar la fecha (vacía). */
  alCambiar?: (valor: string) => void;
  min?: string;
  max?: string;
}

export interface SelectorFecha {
  caja: HTMLElement;
  campo: HTMLButtonElement;
  mes: HTMLElement;
  abrir(si: boolean): void;
  /** Escoge un día, o ninguno con un texto vacío. */
  escoger(valor: string): void;
  /** Vuelve a pintar el campo cuando el valor cambió desde el código. */
  refrescar(): void;
}

export function flechaDeMes(trazo: string, nombre: string, alPicar: () => void): HTMLButtonElement {
  const flecha = boton('cal-paso', '', alPicar);
  flecha.ariaLabel = nombre;
  return con(flecha, adorno(`trazo ${trazo}`));
}

/** Cambia un campo de fecha por el selector de la aplicación. */
export function montar(
  entrada: HTMLInputElement,
  { etiqueta = 'Fecha', alCambiar, min = '', max = '' }: OpcionesFecha = {},
): SelectorFecha {
  const caja = nodo('div', 'fecha');
  const campo = boton('campo-fecha', '', () => abrir(!!mes.hidden));
  const dicho = nodo('span', 'campo-fecha-texto');
  const mes = nodo('div', 'calendario-mini');
  const titulo = nodo('p', 'cal-titulo');
  const dias = nodo('div', 'cal-dias');
  const pie = nodo('div', 'cal-pie');
  const hoy = boton('boton-texto', 'Hoy', () => escoger(hoyIso()));
  const borrar = boton('boton-texto peligro', 'Borrar', preguntarBorrar);
  /** El día con el foco; su mes es el que se ve. */
  let dia = '';
  let escuchas = new AbortController();
  let pregunta: ReturnType<typeof preguntaQuita>;

  const fuera = (valor: string) => (!!min && valor < min) || (!!max && valor > max);
  const dentro = (valor: string) => {
    if (min && valor < min) return min;
    return max && valor > max ? max : valor;
  };

  function refrescar() {
    const fecha = texto(entrada.value);
    dicho.textContent = fecha || 'Escoge la fecha';
    campo.classList.toggle('vacio', !fecha);
    // El nombre dice qué campo es; la descripción, qué día tiene.
    campo.setAttribute('aria-description', dicho.textContent);
  }

  function botonDia(valor: string): HTMLButtonElement {
    const elemento = nodo('button', 'cal-dia', Number(valor.slice(8)));
    elemento.addEventListener('click', () => escoger(valor));
    const elegido = valor === entrada.value;
    elemento.dataset.fecha = valor;
    elemento.classList.toggle('elegido', elegido);
    elemento.classList.toggle('hoy', valor === hoyIso());
    elemento.ariaPressed = String(elegido);
    elemento.ariaLabel = conMayuscula(texto(valor, { conDia: true }));
    elemento.tabIndex = valor === dia ? 0 : -1;
    elemento.disabled = fuera(valor);
    return elemento;
  }

  function pintarMes() {
    const [anio, numero] = dia.split('-').map(Number) as [number, number];
    const acomodo = acomodar(anio, numero);
    titulo.textContent = acomodo.titulo;
    dias.replaceChildren(
      ...Array.from({ length: acomodo.hueco }, () => nodo('span')),
      ...Array.from({ length: acomodo.dias }, (_, i) =>
        botonDia(`${dia.slice(0, 8)}${String(i + 1).padStart(2, '0')}`),
      ),
    );
    hoy.hidden = fuera(hoyIso());
    borrar.hidden = !entrada.value;
  }

  const enfocarDia = (como?: FocusOptions) =>
    dias.querySelector<HTMLElement>('[tabindex="0"]')?.focus(como);

  function pasarMes(cuantos: number) {
    const otro = sumarMeses(dia, cuantos);
    // Si ese día queda fuera de los límites, Tab llega al último que sí se puede escoger.
    const cerca = dentro(otro);
    dia = cerca.slice(0, 7) === otro.slice(0, 7) ? cerca : otro;
    pintarMes();
  }

  function abrir(si: boolean) {
    escuchas.abort();
    pregunta?.cerrarPregunta?.();
    mes.hidden = !si;
    campo.ariaExpanded = String(si);
    if (!si) return;
    dia = dentro(texto(entrada.value) ? entrada.value : hoyIso());
    pintarMes();
    // Entero, con su nombre: un día suelto no dice de qué mes es.
    enfocarDia({ preventScroll: true });
    mes.scrollIntoView({ block: 'nearest' });
    // Si entero no cabe, al menos el día en el que está.
    document.activeElement?.scrollIntoView({ block: 'nearest' });
    escuchas = new AbortController();
    const { signal } = escuchas;
    // Antes que las hojas: Escape cierra el mes y deja abierta la hoja que lo tiene.
    window.addEventListener('keydown', alEscape, { capture: true, signal });
    // Al soltar: cerrado antes, el botón de abajo se subiría a medio clic y no se oprimiría.
    document.addEventListener(
      'click',
      e => {
        if (!caja.contains(e.target as Node)) abrir(false);
      },
      { capture: true, signal },
    );
  }

  function alEscape(tecla: KeyboardEvent) {
    const donde = tecla.target as Node;
    if (tecla.key !== 'Escape' || !caja.contains(donde) || pregunta?.contains(donde)) return;
    tecla.stopImmediatePropagation();
    abrir(false);
    campo.focus();
  }

  function escoger(valor: string) {
    entrada.value = valor;
    refrescar();
    abrir(false);
    campo.focus();
    alCambiar?.(valor);
  }

  function preguntarBorrar() {
    pregunta = preguntaQuita(mes, 'fecha', () => escoger(''), { reemplaza: pie });
  }

  dias.addEventListener('keydown', tecla => {
    const destino = mover(dia, tecla.key);
    if (!destino) return;
    tecla.preventDefault();
    const antes = dia;
    dia = dentro(destino);
    if (dia.slice(0, 7) !== antes.slice(0, 7)) pintarMes();
    else
      for (const d of dias.querySelectorAll('button'))
        d.tabIndex = d.dataset.fecha === dia ? 0 : -1;
    enfocarDia();
  });

  campo.ariaLabel = etiqueta;
  campo.ariaExpanded = 'false';
  campo.append(dicho);
  iconoEn(campo, 'calendario');
  mes.role = 'group';
  mes.ariaLabel = etiqueta;
  // Un clic entre los días deja el foco en el mes, y Escape lo cierra a él y no a la hoja.
  mes.tabIndex = -1;
  mes.hidden = true;
  titulo.ariaLive = 'polite';
  const cabeza = nodo('div', 'cal-cabeza');
  cabeza.append(
    titulo,
    flechaDeMes('atras', 'Mes anterior', () => pasarMes(-1)),
    flechaDeMes('adelante', 'Mes siguiente', () => pasarMes(1)),
  );
  const semana = nodo('div', 'cal-semana');
  semana.ariaHidden = 'true';
  semana.append(...SEMANA.map(letra => nodo('span', '', letra)));
  pie.append(hoy, borrar);
  mes.append(cabeza, semana, dias, pie);

  entrada.type = 'hidden';
  entrada.after(caja);
  caja.append(entrada, campo, mes);
  refrescar();
  return { caja, campo, mes, abrir, escoger, refrescar };
}
