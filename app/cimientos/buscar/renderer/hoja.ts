// La hoja "Buscar": una sola caja para todo lo que la persona puede buscar.

import { atajo } from '../../marco/renderer/atajos.ts';
import { vistaActual } from '../../marco/renderer/vistas.ts';
import { buscar, type ClaveDeGrupo, type Fuentes } from '../../panel/comun/navegar.ts';
import { conLaManoQuieta } from '../../panel/renderer/mano.ts';
import { alDejarDeVer } from '../../panel/renderer/visor.ts';
import { iconoEn, ponerOculto, ponerTexto } from '../../piezas/renderer/comunes.ts';
import { type Hoja, hojaDe } from '../../piezas/renderer/hojas/hoja.ts';
import { esPregunta, pilaHojas } from '../../piezas/renderer/hojas/pila.ts';
import { $, con, nodo } from '../../piezas/renderer/nodo.ts';
import { esMac } from '../../piezas/renderer/pagina.ts';
import { armarFuentesBuscar, type Resultado } from './fuentes.ts';

const ICONOS_BUSCAR: Readonly<Record<ClaveDeGrupo, string>> = {
  auditorias: 'carpeta',
  papeles: 'documento',
  pendientes: 'pregunta',
  glosario: 'ficha',
};
const PISTA =
  'Busca en tus auditorías, los papeles y los pendientes de la que tienes abierta, y el glosario.';

let hoja: Hoja;
let enUnaAuditoria: () => boolean;
/** Lo que se juntó al abrir la hoja; null mientras llega. */
let fuentes: Fuentes<Resultado> | null = null;
/** Lo que todavía se espera de otras compus. */
let vienen = 0;
let resultados: readonly Resultado[] = [];
let elegido = 0;

const caja = () => $<HTMLInputElement>('#buscar-caja')!;
const opciones = () => $('#buscar-resultados')!.querySelectorAll<HTMLElement>('.buscar-item');

const sinResultados = (texto: string) =>
  vienen > 0
    ? `Todavía no encuentro “${texto}”: faltan por llegar las auditorías de otras compus.`
    : `No encontré “${texto}”. Prueba con otra palabra${
        enUnaAuditoria() ? '' : ', o abre una auditoría para buscar en sus papeles'
      }.`;

/** Marca el elegido. Con el teclado, además lo trae a la vista. */
function marcarBuscar(traer = true): void {
  for (const [i, opcion] of opciones().entries()) {
    opcion.ariaSelected = String(i === elegido);
    if (i === elegido && traer) opcion.scrollIntoView({ block: 'nearest' });
  }
  if (resultados.length > 0) caja().setAttribute('aria-activedescendant', `buscar-${elegido}`);
  else caja().removeAttribute('aria-activedescendant');
}

function irAlResultado(resultado: Resultado | undefined): void {
  if (!resultado) return;
  hoja.cerrar();
  // Nada tapa a donde se llega.
  if (!resultado.enHoja) pilaHojas.cerrarTodas();
  resultado.ir();
}

function opcion(item: Resultado, icono: string, i: number): HTMLElement {
  const boton = nodo('button', 'buscar-item');
  boton.role = 'option';
  boton.id = `buscar-${i}`;
  // El foco se queda en la caja, que es donde se escribe y se escoge.
  boton.tabIndex = -1;
  const detalle = item.detalle && nodo('span', 'detalle', item.detalle);
  boton.append(con(nodo('span', 'textos tal-cual'), nodo('b', '', item.titulo), detalle));
  boton.addEventListener('click', () => irAlResultado(item));
  boton.addEventListener('pointermove', () => {
    if (elegido === i) return;
    elegido = i;
    marcarBuscar(false);
  });
  return iconoEn(boton, icono);
}

export function pintarBuscar(): void {
  const texto = caja().value.trim();
  const grupos = buscar(texto, fuentes ?? {});
  resultados = grupos.flatMap(({ items }) => items);
  if (elegido >= resultados.length) elegido = 0;

  const nota = $('#buscar-nota')!;
  // De lo que todavía no llega no se sabe que no está.
  if (grupos.length === 0) ponerTexto(nota, texto && fuentes ? sinResultados(texto) : PISTA);
  ponerOculto(nota, grupos.length > 0);

  let i = 0;
  $('#buscar-resultados')!.replaceChildren(
    ...grupos.map(({ clave, titulo, total, items }) => {
      const grupo = nodo('div', 'buscar-grupo');
      grupo.role = 'group';
      grupo.ariaLabel = titulo;
      grupo.append(
        nodo('p', 'etiqueta', `${titulo} · ${total}`),
        ...items.map(item => opcion(item, ICONOS_BUSCAR[clave], i++)),
      );
      const faltan = total - items.length;
      if (faltan > 0)
        grupo.append(nodo('p', 'nota chica', `Y ${faltan} más: escribe más para encontrarlo.`));
      return grupo;
    }),
  );
  marcarBuscar();
}

async function juntar(): Promise<void> {
  fuentes = null;
  elegido = 0;
  pintarBuscar();
  fuentes = await armarFuentesBuscar();
  pintarBuscar();
}

export async function abrirBuscar(): Promise<void> {
  if (!hoja.fondo.hidden) {
    hoja.abrir(caja());
    caja().select();
    return;
  }
  caja().value = '';
  hoja.abrir(caja());
  await juntar();
}

/**
 * Vienen las auditorías de otras compus, que no estaban al abrirla; `llegan` contesta si las hay. Lo que ya se había
 * escogido sigue escogido, aunque cambie de lugar.
 */
export async function buscarAlLlegar(llegan: Promise<boolean>): Promise<void> {
  vienen += 1;
  const hay = await llegan;
  vienen -= 1;
  if (hoja.fondo.hidden) return;
  const nuevas = hay ? await armarFuentesBuscar() : null;
  conLaManoQuieta(() => {
    const era = resultados[elegido];
    fuentes = nuevas ?? fuentes;
    pintarBuscar();
    const sigue = resultados.findIndex(
      ({ titulo, detalle }) => titulo === era?.titulo && detalle === era.detalle,
    );
    if (sigue < 0) return;
    elegido = sigue;
    marcarBuscar();
  });
}

function alTeclear(tecla: KeyboardEvent): void {
  const paso = { ArrowDown: 1, ArrowUp: -1 }[tecla.key];
  if (!paso && tecla.key !== 'Enter') return;
  tecla.preventDefault();
  if (!paso) irAlResultado(resultados[elegido]);
  else if (resultados.length > 0) {
    elegido = (elegido + paso + resultados.length) % resultados.length;
    marcarBuscar();
  }
}

const esAtajo = (e: KeyboardEvent) =>
  e.key.toLowerCase() === 'k' &&
  !e.altKey &&
  !e.shiftKey &&
  (esMac() ? e.metaKey && !e.ctrlKey : e.ctrlKey && !e.metaKey);

/** `abierta` dice si la página está en una auditoría: sólo entonces hay papeles donde buscar. */
export function iniciarBuscar(abierta: () => boolean): void {
  enUnaAuditoria = abierta;
  hoja = hojaDe('buscar');
  $('#buscar-atajo')!.textContent = atajo(esMac() ? 'mac' : 'win', 'K');
  $('#buscar-boton')!.addEventListener('click', abrirBuscar);
  caja().addEventListener('input', () => {
    elegido = 0;
    pintarBuscar();
  });
  caja().addEventListener('keydown', alTeclear);
  // La que se estaba abriendo llegó: el «P1» que se había hallado es de la de antes.
  alDejarDeVer(() => {
    if (!hoja.fondo.hidden) queueMicrotask(juntar);
  });
  document.addEventListener('keydown', e => {
    // Fuera del trabajo la hoja no se vería, y saldría después sin que nadie la pidiera.
    if (!esAtajo(e) || vistaActual !== 'asistente') return;
    e.preventDefault();
    // Lo que se contesta sigue al frente: la caja quedaría debajo, y lo que se escriba también.
    pilaHojas.alDia();
    const { tope } = pilaHojas.pila;
    if (tope === null || !esPregunta($(`#${tope}`)!)) void abrirBuscar();
  });
}
