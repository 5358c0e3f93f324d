// Una lista para contar: qué, lo que se vio en el almacén y en qué no cuadra.

import { yaCerrada } from '../../../cimientos/panel/renderer/cerrada.ts';
import { ponerOculto, ponerTexto } from '../../../cimientos/piezas/renderer/comunes.ts';
import { ponerFilas } from '../../../cimientos/piezas/renderer/filas_vivas.ts';
import { plegarParte, resumenDeParte } from '../../../cimientos/piezas/renderer/hojas/partes.ts';
import { con, nodo, textoConEtiqueta } from '../../../cimientos/piezas/renderer/nodo.ts';
import { abiertasAqui } from '../../../cimientos/piezas/renderer/pliegues/abiertas.ts';
import { ponerLista } from '../../../cimientos/piezas/renderer/pliegues/pliegues.ts';
import { pastillas } from '../../../cimientos/piezas/renderer/senales/pastillas.ts';
import type {
  AgregadoContado,
  CountSheet,
  FilaDeDiferencia,
  RenglonPorContar,
} from '../comun/pintado.ts';
import { agregarToma } from './formas/agregar.ts';
import { contarToma } from './formas/contar.ts';
import { type EnLaHoja, quedoAMedias } from './formas/en_su_lugar.ts';
import { cifrasToma, dato, filaToma, parteToma, vivoQuienConto } from './piezas.ts';

const SE_VEN = 6;

const claveDe = ({ n }: RenglonPorContar): string => `r${n}`;

/** El que sigue por contar después de ése; si era el último, el primero que se saltó. Sin ninguno, él mismo. */
export function siguienteDe(clave: string, renglones: readonly RenglonPorContar[]): string {
  const aqui = renglones.findIndex(uno => claveDe(uno) === clave);
  if (aqui < 0) return clave;
  const despues = [...renglones.slice(aqui + 1), ...renglones.slice(0, aqui)];
  const sigue = despues.find(({ contado }) => contado === null);
  return sigue ? claveDe(sigue) : clave;
}

const datosDe = ({ nota, foto, conto }: RenglonPorContar | AgregadoContado) => [
  dato('Nota', nota),
  dato('Foto', foto),
  vivoQuienConto(conto),
];

function filaRenglonToma(renglon: RenglonPorContar, hoja: EnLaHoja): HTMLElement {
  const { titulo, chip, tono, donde, porque, contado } = renglon;
  const lugar = nodo('div', 'toma-lugar');
  const abre = contarToma(
    hoja,
    renglon,
    lugar,
    contado === null ? 'Escribir lo contado' : 'Contar otra vez',
  );
  return filaToma({
    titulo,
    pastillas: [{ texto: chip, tono }],
    partes: [dato('Dónde', donde), dato('Por qué', porque), ...datosDe(renglon)],
    botones: [abre],
    debajo: lugar,
  });
}

const filaAgregada = (cosa: AgregadoContado): HTMLElement =>
  filaToma({
    titulo: cosa.titulo,
    pastillas: [{ texto: cosa.chip, tono: cosa.tono }],
    partes: [
      dato('Dónde', cosa.donde),
      cosa.enLista === false && dato('Ojo', 'no está en la lista del cliente.'),
      ...datosDe(cosa),
    ],
  });

function filaDiferencia(una: FilaDeDiferencia): HTMLElement {
  const contra = [
    { tono: '' as const, texto: `Contra el cliente: ${una.contraCliente}` },
    { tono: '' as const, texto: `Contra libros: ${una.contraLibros}` },
    { tono: una.tono, texto: `Valor: ${una.valor}` },
  ];
  return filaToma({
    titulo: una.titulo,
    pastillas: [{ texto: una.chip, tono: una.tono }],
    partes: [
      cifrasToma([
        ['En libros', una.libros],
        ['Contó el cliente', una.cliente],
        ['Contamos', una.contado],
      ]),
      una.tono !== 'ok' && pastillas(contra),
    ],
  });
}

/** Lo que se pinta otra vez sin mover a quien está contando: cambia sólo lo que dice otra cosa. */
export interface Inventario {
  partes: HTMLElement[];
  poner(vista: CountSheet): void;
}

const nota = (texto = '') => nodo('p', 'nota chica', texto);

function ponerNota(parrafo: HTMLElement, texto: string | null): void {
  ponerTexto(parrafo, texto ?? '');
  ponerOculto(parrafo, !texto);
}

export function crearInventario(
  vista: CountSheet,
  hoja: EnLaHoja,
  alHacerFila: (fila: HTMLElement) => void,
): Inventario {
  const { id } = vista;
  const filas = () => nodo('div', 'filas');
  const como = <T>(clave: (dato: T) => string, armar: (dato: T) => HTMLElement) => ({
    clave,
    fila(dato: T) {
      const suya = armar(dato);
      alHacerFila(suya);
      return suya;
    },
  });

  const seleccion = nodo('p', 'nota tal-cual');
  const delCliente = nota('En el celular se ve también lo que contó el cliente.');

  const porContar = filas();
  const deRenglones = `toma-renglones-${id}`;
  const comoRenglon = como(claveDe, (uno: RenglonPorContar) => filaRenglonToma(uno, hoja));
  const queContar = parteToma(
    'Qué contar',
    'conteo',
    nota('De la lista al almacén: cada renglón dice por qué salió.'),
    porContar,
  );
  // Lo que se quedó a medio escribir se ve al abrir la hoja, aunque esté lejos.
  const aMedias = vista.renglones.findLastIndex(uno => quedoAMedias(hoja, claveDe(uno)));
  if (aMedias >= SE_VEN) abiertasAqui.add(deRenglones);

  const pide = nota();
  const vistos = filas();
  const comoVisto = como(({ clave }: AgregadoContado) => clave, filaAgregada);
  const lugar = nodo('div', 'toma-lugar');
  const agregar = agregarToma(hoja, lugar);
  const delAlmacen = parteToma(
    'Del almacén a la lista',
    'caja',
    pide,
    vistos,
    lugar,
    agregar && con(nodo('div', 'bloque-botones'), agregar),
  );

  const cuentas = nodo('div');
  const valor = nodo('p', 'nota');
  const nada = nota('Todavía no hay nada contado que comparar.');
  const difieren = filas();
  const comoDiferencia = como(({ n }: FilaDeDiferencia) => String(n), filaDiferencia);
  const diferencias = parteToma('Las diferencias', 'balanza', cuentas, valor, nada, difieren);

  function poner({
    agregados,
    cuentas: van,
    diferencias: suyas,
    ensenarCliente,
    piso,
    renglones,
    seleccion: escogidos,
  }: CountSheet): void {
    ponerNota(seleccion, escogidos);
    ponerOculto(delCliente, !ensenarCliente);

    const faltan = renglones.filter(({ contado }) => contado === null).length;
    resumenDeParte(queContar, [
      { texto: faltan < renglones.length ? `${van.lista} contados` : '', tono: 'ok' },
      { texto: faltan > 0 ? `${faltan} por contar` : '', tono: 'warn' },
    ]);
    ponerLista(porContar, renglones, comoRenglon, deRenglones, SE_VEN);

    ponerTexto(
      pide,
      piso > 0
        ? `Escoge en el almacén ${piso === 1 ? 'una cosa que veas y búscala' : `${piso} cosas que veas, de distintos lugares, y búscalas`} en la lista: así se prueba que lo que existe esté en ella.`
        : 'Lo que veas en el almacén y quieras buscar en la lista.',
    );
    ponerOculto(pide, yaCerrada());
    const texto = piso > 0 ? `${agregados.length} de ${piso}` : String(agregados.length);
    resumenDeParte(delAlmacen, [{ texto, tono: agregados.length < piso ? 'warn' : '' }]);
    ponerFilas(vistos, agregados, comoVisto);

    const { filas: lasQueDifieren, hay, pastillas: todas, valorTotal } = suyas;
    const arriba = todas.filter(({ tono }) => tono === 'rojo' || tono === 'ok').slice(0, 2);
    const dentro = todas.filter(una => !arriba.includes(una));
    resumenDeParte(diferencias, arriba);
    cuentas.replaceChildren(...(dentro.length > 0 ? [pastillas(dentro)] : []));
    ponerOculto(cuentas, dentro.length === 0);
    textoConEtiqueta(valor, `Valor de las diferencias contra libros: ${valorTotal}`);
    ponerOculto(valor, !valorTotal);
    ponerOculto(nada, hay);
    ponerLista(difieren, lasQueDifieren, comoDiferencia, `toma-diferencias-${id}`, SE_VEN);
  }

  poner(vista);
  for (const parte of [queContar, delAlmacen])
    if (parte.querySelector('.toma-forma')) plegarParte(parte, true);
  return { partes: [seleccion, delCliente, queContar, delAlmacen, diferencias], poner };
}
