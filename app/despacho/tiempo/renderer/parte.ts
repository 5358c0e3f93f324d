// «El tiempo que ahorra Varemo», en la hoja de la cuenta.

import { mensajeDeForma } from '../../../cimientos/piezas/renderer/campos/formas.ts';
import { campoNumero } from '../../../cimientos/piezas/renderer/campos/numero.ts';
import { botonesJuntos } from '../../../cimientos/piezas/renderer/comunes.ts';
import {
  type Parte,
  parteHoja,
  ponerParte,
  resumenDeParte,
} from '../../../cimientos/piezas/renderer/hojas/partes.ts';
import { boton, con, nodo } from '../../../cimientos/piezas/renderer/nodo.ts';
import { comoFunciona } from '../../../cimientos/piezas/renderer/pliegues/pliegues.ts';
import { varemo } from '../../../cimientos/puente/renderer/puente.ts';
import { leerAlHaberRed } from '../../cuenta/renderer/hoja.ts';
import { NO_SE_LEYO, type VistaDeTiempo } from '../comun/vista.ts';

const HORAS_MAX = 20_000;
const PASO = 10;
const HORAS_QUE_COBRA = 'Horas que cobra tu despacho por';

function ahorroEnLaRevision(ahorro: number, texto = ''): HTMLElement {
  const barra = nodo('progress');
  barra.max = 100;
  barra.value = Math.min(100, Math.max(0, ahorro));
  barra.ariaLabel = 'Ahorro en la revisión';
  return con(
    nodo('div', 'medidor tiempo-ahorro'),
    nodo('span', '', 'Ahorro en la revisión'),
    nodo('strong', 'cuenta-numero', `${ahorro} %`),
    barra,
    nodo('p', 'nota', texto),
  );
}

const lasCifras = (cifras: NonNullable<VistaDeTiempo['cifras']>) =>
  con(
    nodo('dl', 'tiempo-cifras'),
    ...cifras.map(([rotulo, valor]) =>
      con(nodo('div'), nodo('dt', '', rotulo), nodo('dd', '', valor)),
    ),
  );

function forma(horas: number | null | undefined, alGuardar: (vista: VistaDeTiempo) => void) {
  const pregunta = horas
    ? `${HORAS_QUE_COBRA} auditoría`
    : 'Para medir el ahorro: ¿cuántas horas cobra tu despacho por una auditoría?';
  const numero = campoNumero({
    lugar: 'Horas',
    etiqueta: `${HORAS_QUE_COBRA} una auditoría`,
    valor: horas,
    min: 1,
    max: HORAS_MAX,
    paso: PASO,
  });
  const guardar = boton('boton-acento', 'Guardar');
  guardar.type = 'submit';
  const { renglon, decir } = mensajeDeForma();
  const suya = con(
    nodo('form', 'tiempo-horas'),
    nodo('p', 'nota', pregunta),
    numero,
    botonesJuntos('bloque-botones', guardar),
    renglon,
  );
  suya.addEventListener('submit', async envio => {
    envio.preventDefault();
    guardar.disabled = true;
    const vista = await varemo.horasPorAuditoria(Number(numero.campo.value)).catch(() => null);
    guardar.disabled = false;
    // Lo escrito sigue ahí, para intentarlo otra vez.
    if (!vista || vista.error) decir(vista?.error || 'No se pudo guardar; intenta otra vez.', true);
    else alGuardar(vista);
  });
  return suya;
}

function pintar(parte: Parte, vista: VistaDeTiempo | null): void {
  const { ahorro, ahorroTexto, cifras, error, horas, nota, pie } = vista ?? { error: NO_SE_LEYO };
  const conAhorro = ahorro !== undefined;
  const tono = conAhorro && ahorro > 0 ? 'ok' : '';
  resumenDeParte(parte, conAhorro ? [{ texto: `Ahorro de ${ahorro} %`, tono }] : []);
  if (error) {
    const dice = nodo('p', 'nota', error);
    dice.role = 'status';
    ponerParte(parte, dice);
    leerAlHaberRed(parte, () => leer(parte));
    return;
  }
  ponerParte(
    parte,
    conAhorro && ahorroEnLaRevision(ahorro, ahorroTexto),
    cifras && lasCifras(cifras),
    forma(horas, otra => pintar(parte, otra)),
    (nota || pie) && comoFunciona([nota, pie && nodo('p', 'nota tiempo-pie', pie)]),
  );
}

const leer = async (parte: Parte) => pintar(parte, await varemo.tiempo().catch(() => null));

export function bloqueTiempo(): Parte {
  const revisando = nodo('p', 'nota chica', 'Revisando…');
  const parte = parteHoja('El tiempo que ahorra Varemo', 'cronometro', revisando);
  void leer(parte);
  return parte;
}
