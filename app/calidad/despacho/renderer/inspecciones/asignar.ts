// Quién inspecciona una auditoría terminada: los que pueden, en su renglón, y por qué los demás no.
import { pintarOpciones } from '../../../../cimientos/piezas/renderer/campos/opciones.ts';
import { ponerOculto } from '../../../../cimientos/piezas/renderer/comunes.ts';
import { boton, con, nodo } from '../../../../cimientos/piezas/renderer/nodo.ts';
import { comoDesplazar } from '../../../../cimientos/piezas/renderer/pantalla.ts';
import { enumerar } from '../../../../cimientos/texto/comun/enumerar.ts';
import type { Inspeccion } from '../../comun/registros.ts';
import { acomodarOpciones, preguntarAqui } from '../caja.ts';
import { mandar, pintarLoNuevo } from '../marco.ts';
import { etiquetado } from '../piezas.ts';

/** A quien lo lee: «la firmaste». */
const DE_TI: Readonly<Record<string, string>> = {
  'la firmó': 'la firmaste',
  'estuvo en su equipo': 'estuviste en su equipo',
  'hizo su revisión de calidad': 'hiciste su revisión de calidad',
  'la llevó en su compu': 'la llevaste en tu compu',
  'la lleva como encargado': 'la llevas como encargado',
  'le tocó un papel': 'te tocó un papel',
  'está en un equipo que la tiene': 'estás en un equipo que la tiene',
};

export const aTi = (porQue: readonly string[]): string =>
  enumerar(porQue.map(razon => DE_TI[razon] ?? razon));

type Elegibles = NonNullable<Inspeccion['elegibles']>;

function noPueden(elegibles: Elegibles, yo: string, nadie: boolean): HTMLElement | null {
  const quienes = elegibles
    .filter(({ por_que }) => por_que.length > 0)
    .map(({ id, nombre, por_que }) =>
      id === yo ? `tú (${aTi(por_que)})` : `${nombre} (${enumerar(por_que)})`,
    );
  const deFuera = nadie ? ' Puede ser alguien de fuera, invitado al despacho (NIGC 1, A156).' : '';
  return quienes.length > 0 ? etiquetado('No pueden', `${quienes.join('; ')}.${deFuera}`) : null;
}

export function elegirInspector(
  renglon: HTMLElement,
  { id, asignada: visto, inspector: antes, mia }: Inspeccion,
  elegibles: Elegibles,
  yo: string,
): void {
  const botones = renglon.querySelector<HTMLElement>(':scope > .botones-tarjeta')!;
  const opciones = elegibles
    .filter(({ por_que }) => por_que.length === 0)
    .map(({ id: valor, nombre }) => ({ valor, texto: valor === yo ? 'Tú' : nombre }));
  const nadie = opciones.length === 0;
  const riel = nodo('div', 'segmento');
  riel.role = 'radiogroup';
  riel.dataset.recorre = '';
  riel.ariaLabel = 'Quién la inspecciona';
  acomodarOpciones(riel, opciones);
  const cancelar = boton('boton-texto', 'Cancelar', () => {
    caja.remove();
    ponerOculto(botones, false);
    botones.querySelector('button')?.focus({ preventScroll: true });
    pintarLoNuevo();
  });
  const dice = nadie ? 'Nadie del despacho puede inspeccionarla.' : 'Quién la inspecciona:';
  const caja = con(
    nodo('div', 'calidad-elegir'),
    nodo('p', 'nota', dice),
    !nadie && riel,
    noPueden(elegibles, yo, nadie),
    con(nodo('div', 'hoja-acciones'), cancelar),
  );

  const preguntar = (inspector: string) => {
    const esMia = inspector === yo;
    const nombre = opciones.find(({ valor }) => valor === inspector)!.texto;
    const yaLaTiene = mia ? esMia : nombre === antes;
    const laDeja = mia ? ' Tú dejas de inspeccionarla.' : ` ${antes} deja de inspeccionarla.`;
    preguntarAqui(
      renglon,
      {
        pregunta: esMia ? '¿La inspeccionas tú?' : `¿Le asignas la inspección a ${nombre}?`,
        boton: 'Asignarla',
        texto: `${
          esMia
            ? 'Te sale aquí, con la lista para revisar su legajo; mientras la inspeccionas, ves su copia. La concluyes desde tu cuenta.'
            : 'Le sale en su cuenta, con la lista para revisar su legajo; mientras la inspecciona, ve su copia. La concluye desde su propia cuenta.'
        }${antes && !yaLaTiene ? laDeja : ''}`,
      },
      () => mandar({ tipo: 'inspeccion_asignar', id, inspector, visto }, 'inspecciones'),
      caja,
    );
  };
  let escogida = '';
  // Picar a la que ya está marcada pregunta otra vez.
  const escoger = (valor: string) => {
    escogida = valor || escogida;
    pintarOpciones(riel, opciones, escogida, escoger, true);
    preguntar(escogida);
  };
  pintarOpciones(riel, opciones, escogida, escoger, true);
  ponerOculto(botones, true);
  renglon.append(caja);
  // El botón que la abrió ya no se ve: quien usa el teclado sigue aquí.
  (riel.querySelector<HTMLElement>('[tabindex="0"]') ?? cancelar).focus({ preventScroll: true });
  caja.scrollIntoView({ block: 'nearest', behavior: comoDesplazar() });
}
