// Un renglón de la preparación: en qué va la copia de una carpeta.

import { ponerOculto, ponerTexto } from '../../../cimientos/piezas/renderer/comunes.ts';
import { $, con, nodo, type Quiza, talCual } from '../../../cimientos/piezas/renderer/nodo.ts';
import { conComas } from '../../../cimientos/texto/comun/cifras.ts';
import {
  type AvanceDeCopia,
  archivoQueEspera,
  bytesHechos,
  crearRitmo,
  textoAvance,
  textoFalta,
} from '../comun/avance.ts';

export type DeFila = 'equipo' | 'legajo' | 'comun' | 'cliente';
type Punto = '' | 'trabajando' | 'si' | 'no';

export function crearFila(rol: DeFila) {
  const caja = () => $(`.preparar-fila[data-rol="${rol}"]`)!;
  const parte = (cual: string) => caja().querySelector<HTMLElement>(`.preparar-${cual}`)!;
  let ritmo = crearRitmo();
  let va: { avance: AvanceDeCopia; carpeta: string } | null = null;

  function poner(cual: 'peso' | 'falta', texto: string | null): void {
    ponerTexto(parte(cual), texto ?? '');
    ponerOculto(parte(cual), !texto);
  }

  function pintarArchivo(): void {
    const linea = parte('archivo');
    ponerOculto(linea, va === null);
    const espera = va && archivoQueEspera(va.avance, va.carpeta);
    const { etiqueta, nombre, detalle } = espera ?? {};
    const firma = [etiqueta, nombre, detalle].join('|');
    if (linea.dataset.dice === firma) return;
    linea.dataset.dice = firma;
    linea.replaceChildren();
    if (espera)
      con(linea, `${etiqueta} `, con(nodo('strong'), talCual(nombre!)), detalle && ` · ${detalle}`);
  }

  return {
    caja,
    punto(cual: Punto): void {
      caja().querySelector('.punto')!.className = `punto ${cual}`.trim();
    },
    detalle: (texto: string) => ponerTexto(parte('detalle'), texto),
    /** El detalle, y lo que no se copió. */
    copiada(texto: string, noVan: readonly { archivo: string; por: string }[]): void {
      ponerTexto(parte('detalle'), texto);
      con(parte('detalle'), ...losQueNoVan(noVan));
    },
    peso: (texto: string | null) => poner('peso', texto),
    /** Lo que se ofrece para que la carpeta se pueda leer. */
    permiso(tarjeta: HTMLElement | null): void {
      parte('permiso').replaceChildren(...(tarjeta ? [tarjeta] : []));
      ponerOculto(parte('permiso'), !tarjeta);
    },
    avanzar(avance: AvanceDeCopia, carpeta: string): void {
      const dice = textoAvance(avance);
      if (dice) ponerTexto(parte('detalle'), dice);
      poner('peso', null);
      // Antes de sus totales no se sabe cuánto ya estaba: contaría como copiado en un momento.
      if (avance.total) ritmo.anotar(bytesHechos(avance));
      va = { avance, carpeta };
      this.alDia();
    },
    /** Un archivo que tarda se nombra aunque el programa no diga nada nuevo. */
    alDia(): void {
      if (!va) return;
      pintarArchivo();
      poner('falta', textoFalta(va.avance, ritmo.porSegundo()));
    },
    quieta(): void {
      va = null;
      ritmo = crearRitmo();
      pintarArchivo();
      poner('falta', null);
    },
    aLaVista: () => caja().scrollIntoView({ block: 'nearest', behavior: 'smooth' }),
  };
}
export type Fila = ReturnType<typeof crearFila>;

/** Los que no se copiaron y no se van a copiar mientras sigan así. */
function losQueNoVan(noVan: readonly { archivo: string; por: string }[]): Quiza<Node | string>[] {
  const [primero] = noVan;
  if (!primero) return [];
  const nombre = primero.archivo.split('/').filter(Boolean).at(-1) ?? primero.archivo;
  const cuantos =
    noVan.length === 1
      ? 'No se copió “'
      : `No se copiaron ${conComas(noVan.length)}; el primero, “`;
  return [` ${cuantos}`, talCual(nombre), `”, porque ${primero.por}.`];
}
