// El renglón de una cuenta importante: si está cubierta, qué papeles la revisan y lo que se puede hacer por ella.

import { botonPlaticar } from '../../../asistente/chat/renderer/caja/sobre.ts';
import { botonPedir, claveDeHacer } from '../../../asistente/chat/renderer/pedidos/pedir.ts';
import type { Papel } from '../../../cimientos/panel/comun/avance.ts';
import type { VisorRecord } from '../../../cimientos/panel/comun/registro.ts';
import { leerVisitas, vaEnLaFinal } from '../../../cimientos/panel/comun/visitas.ts';
import { yaCerrada } from '../../../cimientos/panel/renderer/cerrada.ts';
import { soloVer } from '../../../cimientos/panel/renderer/copia.ts';
import { deOtroEnElReparto, estadoVisto } from '../../../cimientos/panel/renderer/en_equipo.ts';
import { noCorre } from '../../../cimientos/panel/renderer/encargo.ts';
import { botonesJuntos, renglonTitulo } from '../../../cimientos/piezas/renderer/comunes.ts';
import { boton, con, negritas, nodo, type Quiza } from '../../../cimientos/piezas/renderer/nodo.ts';
import { preguntaDe } from '../../../cimientos/piezas/renderer/pregunta/pregunta.ts';
import { pastillas } from '../../../cimientos/piezas/renderer/senales/pastillas.ts';
import { llevaDe, llevaHacerlo, preguntaHacerlos } from '../../../fila/tablero/renderer/lleva.ts';
import { abrirRubro } from '../../../papeles/lista/renderer/rubros.ts';
import { type Cuesta, loQueCuestan } from '../comun/cuesta.ts';
import type { CuentaDelAno } from '../comun/ver.ts';

/** Una cuenta con lo que de ella hay en el panel: si eso cambia, su renglón también. */
export interface CuentaEnElPanel extends CuentaDelAno {
  conPapeles: boolean;
  /** Lo que le falta de la preliminar, mientras es la visita abierta. */
  porHacer: Papel[];
  cuesta: Cuesta | null;
}

/** Los papeles del panel que revisan cada cuenta; a todas se les buscan en una sola pasada. */
export function papelesDeCuentas({ avance }: VisorRecord): (una: CuentaDelAno) => Papel[] {
  const seLlaman = new Map<string, Papel[]>();
  for (const papel of avance?.papeles ?? [])
    seLlaman.set(papel.nombre, [...(seLlaman.get(papel.nombre) ?? []), papel]);
  return ({ papeles, rubro }) =>
    [...new Set(papeles.map(({ papel }) => papel))]
      .flatMap(nombre => seLlaman.get(nombre) ?? [])
      .filter(suyo => rubro === null || String(suyo.rubro) === rubro);
}

export function enElPanel(
  una: CuentaDelAno,
  suyos: readonly Papel[],
  { avance, tablero, visitas }: VisorRecord,
): CuentaEnElPanel {
  const plan = leerVisitas(avance?.visitas);
  const porHacer =
    visitas?.estado === 'preliminar' && !yaCerrada()
      ? suyos.filter(
          papel =>
            estadoVisto(papel) === 'pendiente' && !vaEnLaFinal(plan, papel) && !noCorre(papel),
        )
      : [];
  const lleva = porHacer.length === 1 ? llevaDe : llevaHacerlo;
  const cuesta = porHacer.length > 0 ? loQueCuestan(porHacer.map(lleva), tablero?.porUso) : null;
  return { ...una, conPapeles: suyos.length > 0, porHacer, cuesta };
}

function botonPreliminar({ cuenta, rubro, porHacer }: CuentaEnElPanel): HTMLElement {
  const n = porHacer.length;
  const visible = `Haz lo de la preliminar de ${cuenta}.`;
  const cuales = porHacer.map(({ nombre }) => `“${nombre}”`).join(', ');
  const area = rubro ? ` (rubro ${rubro})` : '';
  return botonPedir('Hacer lo de la preliminar', porHacer.map(claveDeHacer), {
    pedido: `Haz lo de la visita preliminar de la cuenta ${cuenta}${area}: ${cuales}, con el corte de la visita abierta.`,
    visible,
    clase: 'boton-acento',
    claveDePregunta: `preliminar-${cuenta}`,
    pregunta: () =>
      n === 1
        ? preguntaDe('hacerPapel', {
            nombre: porHacer[0]!.nombre,
            visible,
            lleva: llevaHacerlo(porHacer[0]!),
            otro: deOtroEnElReparto(porHacer[0]!),
          })
        : preguntaHacerlos(porHacer, { que: 'papeles de la preliminar', visible }),
  });
}

export function botonesCuenta(una: CuentaEnElPanel): HTMLElement {
  const { cuenta, rubro, conPapeles, cuesta, cubierta, texto } = una;
  return botonesJuntos(
    'bloque-botones',
    rubro !== null &&
      conPapeles &&
      boton('boton-vidrio ver', 'Ver sus papeles', () => abrirRubro(rubro)),
    cuesta && botonPreliminar(una),
    cuesta && nodo('span', `lleva${cuesta.medido ? '' : ' sin-medir'}`, cuesta.texto),
    botonPlaticar('Antes de firmar', cuenta, `${cubierta ? 'cubierta' : 'con hueco'}: ${texto}`),
  );
}

/** Ya no hay nada que hacerle en la preliminar. Después del hueco puede ir un papel que se llame «Inventario final». */
const esperaElCierre = ({ cubierta, porHacer, texto }: CuentaEnElPanel): boolean =>
  !cubierta && porHacer.length === 0 && /^[^.]*(cierre|final)/i.test(texto);

export function filaDeCuenta(una: CuentaEnElPanel): HTMLElement {
  const { cuenta, cubierta, razon, texto, papeles } = una;
  const chip = cubierta
    ? { texto: 'Cubierta', tono: 'listo' }
    : { texto: 'Con hueco', tono: 'espera' };
  const espera: Quiza<HTMLElement> =
    !soloVer &&
    !yaCerrada() &&
    esperaElCierre(una) &&
    nodo('p', 'nota-papel espera-cierre', 'Lo del corte al cierre y la final esperan el cierre.');
  const textos = con(
    nodo('div', 'textos'),
    renglonTitulo(nodo('span', 'nombre-papel tal-cual', cuenta), pastillas([chip])),
    razon && nodo('p', 'rubro-papel', razon),
    nodo('p', 'nota-papel', texto),
    espera,
    papeles.length > 0 &&
      con(
        nodo('div', 'papeles-de-cuenta'),
        ...papeles.map(({ papel, texto: suyo }) =>
          con(nodo('p', 'nota-papel'), negritas(`${papel}:`), ` ${suyo}`),
        ),
      ),
  );
  return con(nodo('div', 'fila-lista fila-papel'), textos, !soloVer && botonesCuenta(una));
}
