// «Tu cuenta de Claude», en la hoja «Tu cuenta»: con cuál trabaja Varemo, cambiarla sin cortar nada y la
// privacidad de los clientes.

import type { Pill } from '../../../cimientos/piezas/comun/pastilla.ts';
import { ponerTexto } from '../../../cimientos/piezas/renderer/comunes.ts';
import {
  type Parte,
  parteHoja,
  ponerParte,
  resumenDeParte,
} from '../../../cimientos/piezas/renderer/hojas/partes.ts';
import { $, boton, con, nodo } from '../../../cimientos/piezas/renderer/nodo.ts';
import { comoFunciona } from '../../../cimientos/piezas/renderer/pliegues/pliegues.ts';
import { preguntaDe, preguntaEn } from '../../../cimientos/piezas/renderer/pregunta/pregunta.ts';
import { varemo } from '../../../cimientos/puente/renderer/puente.ts';
import { cerrarCuenta } from '../../../despacho/cuenta/renderer/hoja.ts';
import type { ClaudeAccountView, ModoDeSalir } from '../comun/cuenta.ts';
import { entrarDeNuevo } from './conexion.ts';
import { botonConectarCuenta } from './falta.ts';
import { filaDatosClientes } from './privacidad.ts';

export const TITULO = 'Tu cuenta de Claude';
const NO_SE_REVISO = 'No se pudo revisar tu cuenta de Claude.';
const NO_SALIO = 'No se pudo salir de la cuenta: vuelve a intentarlo.';
const HACIENDO: Record<ModoDeSalir, string> = {
  ahora: 'Saliendo…',
  esperar: 'Esperando…',
  detener: 'Deteniendo…',
};

type Leida = ClaudeAccountView | { error: string } | null;

const leer = (): Promise<Leida> => varemo.cuentaClaude().catch(() => null);

function pastillasDe({ estado, datos }: ClaudeAccountView): Pill[] {
  const como = {
    conectada: { texto: 'Conectada', tono: 'ok' },
    esperando: { texto: 'Conectada', tono: 'ok' },
    sin_cuenta: { texto: 'Falta conectar', tono: 'warn' },
    sin_claude: { texto: 'Falta instalar', tono: 'warn' },
    sin_linux: { texto: 'Linux no está listo', tono: 'warn' },
  }[estado];
  return [
    como,
    { texto: estado === 'esperando' ? 'Cambias de cuenta al terminar' : '', tono: 'azul' },
    {
      texto: datos?.estado === 'sin_confirmar' ? 'Falta confirmar la privacidad' : '',
      tono: 'warn',
    },
  ];
}

function pintar(parte: Parte, vista: Leida, mensaje = ''): void {
  if (!vista || 'error' in vista) {
    resumenDeParte(parte, [{ texto: 'No se pudo revisar', tono: 'warn' }]);
    const otraVez = boton('boton-vidrio', 'Volver a revisar', async () =>
      pintar(parte, await leer()),
    );
    ponerParte(parte, nodo('p', '', vista?.error ?? NO_SE_REVISO), otraVez);
    return;
  }
  resumenDeParte(parte, pastillasDe(vista));
  const dicho = nodo('p', 'mensaje-campo es-error', mensaje);
  dicho.role = 'alert';
  ponerParte(
    parte,
    nodo('p', 'con-cual', vista.texto),
    vista.aviso && nodo('p', 'nota', vista.aviso),
    mensaje && dicho,
    botonDe(parte, vista),
    vista.datos && filaDatosClientes(vista.datos, async () => pintar(parte, await leer())),
  );
}

function botonDe(parte: Parte, vista: ClaudeAccountView): HTMLElement | null {
  const que = vista.boton;
  // Donde se conecta también se instala.
  if (vista.estado === 'sin_claude') return botonConectarCuenta('cuenta');
  if (vista.estado === 'sin_linux') return botonConectarCuenta('linux');
  if (!que) return null;
  const caja = nodo('div', 'bloque-botones');
  if (vista.estado === 'sin_cuenta')
    return con(
      caja,
      boton('boton-acento', que, () => {
        cerrarCuenta();
        entrarDeNuevo();
      }),
    );
  if (vista.estado === 'esperando') {
    const dejar = boton('boton-vidrio', que, () => {
      // Mientras pregunta sólo se contesta eso: lo de los datos trae su propio botón.
      const datos = parte.parteCuerpo.querySelector<HTMLElement>('.conexion-datos-fila');
      if (datos) datos.hidden = true;
      preguntaEn(
        parte.parteCuerpo,
        preguntaDe('noEsperarCuenta'),
        async () => pintar(parte, await varemo.noEsperarCuenta()),
        {
          reemplaza: caja,
          alCerrar() {
            if (datos) datos.hidden = false;
          },
        },
      );
    });
    dejar.id = 'claude-no-esperar';
    return con(caja, dejar);
  }
  const cambiar = boton('boton-vidrio', que, async () => {
    const ahora = await leer();
    preguntar(parte, ahora && !('error' in ahora) ? ahora : vista);
  });
  cambiar.id = 'claude-cambiar';
  return con(caja, cambiar);
}

/** Lo que trabaja decide qué se pregunta: nada se corta sin que la persona lo escoja. */
function preguntar(parte: Parte, vista: ClaudeAccountView): void {
  const { titulo, texto, principal, detener, ayuda, tipo } = vista.pregunta;
  const caja = nodo('div', 'pregunta-quita cambia');
  caja.role = 'group';
  caja.ariaLabel = titulo;

  const salir = (modo: ModoDeSalir) => async (clic: MouseEvent) => {
    for (const uno of parte.parteCuerpo.querySelectorAll('button')) uno.disabled = true;
    (clic.currentTarget as HTMLElement).textContent = HACIENDO[modo];
    const hecho = await varemo.salirClaude(modo).catch(() => ({ error: NO_SALIO }));
    // La página ya va a donde se entra con la otra.
    if ('ok' in hecho) return;
    if ('preguntar' in hecho) preguntar(parte, hecho);
    else if ('error' in hecho) pintar(parte, await leer(), hecho.error);
    else pintar(parte, hecho);
  };
  const aceptar = boton('boton-acento', principal, salir(tipo === 'seguro' ? 'ahora' : 'esperar'));
  con(
    caja,
    nodo('p', 'pregunta-quita-titulo', titulo),
    nodo('p', 'pregunta-quita-texto', texto),
    con(
      nodo('div', 'hoja-acciones'),
      boton('boton-texto', 'Cancelar', () => pintar(parte, vista)),
      detener && boton('boton-vidrio peligro', detener, salir('detener')),
      aceptar,
    ),
    ayuda && comoFunciona(ayuda),
  );
  ponerParte(parte, nodo('p', 'con-cual', vista.texto), caja);
  aceptar.focus({ preventScroll: true });
}

/** La persona eligió su plan: la cuenta lo nombra, sin cerrar lo que se esté preguntando. */
export async function nombrarPlan(): Promise<void> {
  const vista = await leer();
  const dice = $('#cuenta-cuerpo .con-cual');
  if (dice && vista && !('error' in vista)) ponerTexto(dice, vista.texto);
}

export function bloqueCuentaClaude(): Parte {
  const parte = parteHoja(TITULO, 'cuenta', nodo('p', 'nota', 'Revisando tu cuenta de Claude…'));
  void leer().then(vista => pintar(parte, vista));
  return parte;
}
