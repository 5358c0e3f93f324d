// «Las reglas de tu despacho», en la hoja de la cuenta: lo que se pide en todas sus auditorías.
import { mensajeDeForma } from '../../../cimientos/piezas/renderer/campos/formas.ts';
import { ponerTexto } from '../../../cimientos/piezas/renderer/comunes.ts';
import {
  type Parte,
  parteHoja,
  resumenDeParte,
} from '../../../cimientos/piezas/renderer/hojas/partes.ts';
import { con, nodo } from '../../../cimientos/piezas/renderer/nodo.ts';
import { comoFunciona } from '../../../cimientos/piezas/renderer/pliegues/pliegues.ts';
import { diaEnLetra } from '../../../cimientos/texto/comun/fecha.ts';
import type { Cuenta } from '../../../despacho/cuenta/comun/vista.ts';
import type { ReglasGuardadas } from '../comun/puente.ts';
import type { ClaveDeRegla } from '../comun/registros.ts';
import type { VistaDeReglas } from '../comun/vista.ts';
import { preguntarYGuardar } from './guardar.ts';
import { parametrosDelDespacho } from './parametros.ts';
import { pesosDelPuntaje } from './pesos.ts';
import { REGLAS, type Regla } from './textos.ts';

const SIN_COPIA =
  ' Falta prender “La copia para el socio”: sin ella, quien firma no puede aprobar la planeación de las que llevan otras compus.';
const SOLO_ELLOS = 'Las cambian el titular de la licencia o un socio';

interface Casilla extends Regla {
  prendida: boolean;
  puede: boolean;
  alCambiar: (quedaron: ReglasGuardadas, prendida: boolean) => void;
}

function reglaDe(regla: Casilla) {
  const { clave, titulo, como, puede, alCambiar } = regla;
  const caja = nodo('div', 'fila-lista regla-despacho');
  const casilla = nodo('input');
  casilla.type = 'checkbox';
  casilla.checked = regla.prendida;
  casilla.disabled = !puede;
  const rotulo = con(nodo('label', 'regla-casilla'), casilla, titulo);
  if (!puede) rotulo.title = `${SOLO_ELLOS}.`;
  casilla.addEventListener('click', clic => {
    const si = casilla.checked;
    // Se queda como estaba hasta que se conteste.
    clic.preventDefault();
    preguntarYGuardar({
      donde: caja,
      q: {
        pregunta: `¿${si ? 'Prender' : 'Apagar'} esta regla del despacho?`,
        boton: si ? 'Prenderla' : 'Apagarla',
        texto: `${si ? regla.prender : regla.apagar} Vale para todas las auditorías del despacho, y se puede cambiar después.`,
      },
      cambio: { [clave]: si },
      alGuardar: quedaron => alCambiar(quedaron, si),
    });
  });
  return { clave, casilla, caja: con(caja, rotulo, comoFunciona(como)) };
}

export function bloqueReglas(cuenta: Cuenta): Parte | null {
  const reglas = (cuenta.reglas ?? null) as VistaDeReglas | null;
  if (!reglas) return null;
  const { puede } = reglas;
  const prendidas: Record<ClaveDeRegla, boolean> = {
    aprobar_planeacion: reglas.aprobarPlaneacion,
    fijar_version: reglas.fijarVersion,
    filtros_polizas: reglas.filtrosPolizas,
  };
  const { renglon, decir } = mensajeDeForma();
  const laUltima = nodo('p', 'detalle');
  const decirLaUltima = (quien: unknown, desde: string | null) =>
    ponerTexto(laUltima, quien && desde ? `La última la cambió ${quien} el ${desde}.` : '');
  decirLaUltima(reglas.quien, reglas.desde);
  /** Otra persona las pudo cambiar mientras la hoja estaba abierta. */
  function alDia(quedaron: ReglasGuardadas): void {
    for (const { clave, casilla } of casillas)
      casilla.checked =
        clave === 'filtros_polizas' ? quedaron[clave] !== false : quedaron[clave] === true;
    decirLaUltima(quedaron.quien, diaEnLetra(quedaron.desde));
    resumir();
  }
  const casillas = REGLAS.map(regla =>
    reglaDe({
      ...regla,
      puede,
      prendida: prendidas[regla.clave],
      alCambiar(quedaron, prendida) {
        alDia(quedaron);
        const falta = quedaron.sinCopia ? SIN_COPIA : '';
        decir(
          prendida ? `Prendida: vale para todas las auditorías del despacho.${falta}` : 'Apagada.',
        );
      },
    }),
  );
  const parte = parteHoja(
    'Las reglas de tu despacho',
    'escudo',
    nodo(
      ...(['p', 'nota'] as const),
      `Lo que tu despacho pide en todas sus auditorías. ${puede ? 'La de las pólizas arranca prendida; las otras dos, apagadas.' : `${SOLO_ELLOS}.`}`,
    ),
    ...casillas.map(({ caja }) => caja),
    renglon,
    laUltima,
    parametrosDelDespacho(reglas.parametros, puede, alDia),
    pesosDelPuntaje(reglas.puntaje, puede, alDia),
  );
  const resumir = () => {
    const n = casillas.filter(({ casilla }) => casilla.checked).length;
    resumenDeParte(parte, [{ texto: n > 0 ? `${n} de 3 prendidas` : 'Las tres apagadas' }]);
  };
  resumir();
  return parte;
}
