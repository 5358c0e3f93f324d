// «Primeros pasos»: lo que deja lista una compu nueva, un paso a la vez y todos a la vista.

import { confirmarCambio } from '../../../asistente/chat/renderer/platica/cambiar_auditoria.ts';
import { volverAEntrar } from '../../../auditorias/ejemplo/renderer/ofertas.ts';
import { abrirNueva } from '../../../auditorias/lista/renderer/alta/iniciar.ts';
import { mostrar, vistaActual } from '../../../cimientos/marco/renderer/vistas.ts';
import { ponerFilas } from '../../../cimientos/piezas/renderer/filas_vivas.ts';
import { $, boton, type Quiza } from '../../../cimientos/piezas/renderer/nodo.ts';
import { comoFunciona } from '../../../cimientos/piezas/renderer/pliegues/pliegues.ts';
import {
  conPregunta,
  noSePudo,
  preguntaDe,
} from '../../../cimientos/piezas/renderer/pregunta/pregunta.ts';
import { QUITA } from '../../../cimientos/preguntas/comun/fijas.ts';
import { varemo } from '../../../cimientos/puente/renderer/puente.ts';
import { conPunto } from '../../../cimientos/texto/comun/frases.ts';
import { PARTES } from '../../../despacho/cuenta/comun/partes.ts';
import { abrirCuentaEn } from '../../../despacho/cuenta/renderer/hoja.ts';
import { entrada } from '../../entrada/renderer/estado.ts';
import { vecinosDeLaEntrada as vecinos } from '../../entrada/renderer/vecinos.ts';
import type { EstadoDeGuia, IdDePaso, PrimerPaso } from '../comun/estado.ts';
import { corre } from '../comun/pasos.ts';
import type { PermisoDeAvisos } from '../comun/puente.ts';
import { formaDelDespacho, ofrecerLibros } from './despacho.ts';
import { guia, leerGuia, marcarGuia } from './estado.ts';
import { botonDelPaso, renglonDePaso } from './paso.ts';

const CADA = 4000;

interface Dicho {
  texto: string;
  falla?: boolean;
  ajustes?: boolean;
}

/** Lo que contestó la última acción de un paso, hasta la siguiente. */
const dichos = new Map<IdDePaso, Dicho>();

function decir(id: IdDePaso, dicho: Dicho | null): void {
  if (dicho) dichos.set(id, dicho);
  else dichos.delete(id);
  if (guia.actual) pintarInicio(guia.actual);
}

const EXPLICA: Partial<Record<IdDePaso, () => HTMLElement>> = {
  prueba: () =>
    comoFunciona([
      'Varemo da de alta una empresa inventada y hace con ella un papel de cuatro pasos: lee dos archivos, suma un arqueo y escribe una nota. Así comprueba, de punta a punta, que en esta compu un papel entra, corre y se entrega.',
      'Usa el modelo más chico de Claude, sin pensar de más: gasta muy poco de tu límite. La empresa de prueba se queda en tu lista para practicar.',
    ]),
  carpetas: () =>
    comoFunciona(
      [
        'En un despacho de varias personas, la carpeta del cliente, la de tu equipo y el legajo van en OneDrive: así todos ven la misma información y Varemo junta en la carpeta del equipo lo que cada quien termina. Lo que dice “Por aprobar” todavía no lo aprueba nadie.',
        '¿Tu equipo ya lleva esa auditoría? Elige su misma carpeta del equipo: Varemo la reconoce y trae lo que ya decidieron, sin volver a decidir las visitas ni el periodo.',
        'La carpeta donde trabaja Varemo se queda en el disco de tu compu: el asistente lee rápido y nada se sube solo.',
      ],
      '¿Por qué desde OneDrive?',
    ),
};

/** La invitación se quiso pegar aunque todavía no le toque a ese paso. */
let pegando = false;

function debajoDe({ id, estado, actual }: PrimerPaso, guia: EstadoDeGuia): Quiza<Node>[] {
  if (id !== 'despacho') return [actual && EXPLICA[id]?.()];
  if (estado === 'hecho') return [ofrecerLibros(guia)];
  return actual || pegando ? formaDelDespacho(actual) : [];
}

const CON_PERMISO = 'Varemo te avisa en la compu al terminar cada papel.';
const SIN_PERMISO =
  'Tu compu no dejó que Varemo te avise. Mientras no lo prendas en su configuración, te lo dice en su ventana.';

function detalleDe(
  { id, texto, estado, error }: PrimerPaso,
  { prueba, cuenta, despacho }: EstadoDeGuia,
): string {
  const hecho = estado === 'hecho';
  if (id === 'prueba') return prueba.texto ?? texto;
  if (id === 'cuenta' && hecho) return cuenta ?? texto;
  // Con la nube callada todavía no se sabe cuál es.
  if (id === 'despacho' && hecho) return conPunto(`Conectada a ${despacho ?? 'tu despacho'}`);
  if (id === 'avisos' && hecho) return error ? SIN_PERMISO : CON_PERMISO;
  return texto;
}

async function hacerLaPrueba(): Promise<void> {
  const { error } = await varemo
    .pruebaGuia()
    .catch(() => ({ error: 'No se pudo lanzar el papel de prueba.' }));
  if (error) throw noSePudo(error);
  await leerGuia();
}

async function pedirAvisos(): Promise<void> {
  const dicho: PermisoDeAvisos = await varemo
    .permisoAvisos()
    .catch(() => ({ error: 'No se pudo pedir el permiso de los avisos.' }));
  const texto =
    dicho.error ??
    (dicho.pregunta
      ? 'Si tu compu te preguntó, escoge “Permitir”. Te avisará al terminar cada papel.'
      : 'Listo: así te avisará Varemo.');
  dichos.set('avisos', { texto, falla: !!dicho.error, ajustes: dicho.ajustes === true });
  if (!(await leerGuia())) decir('avisos', dichos.get('avisos')!);
}

// La nube y Claude Code pueden tardar en decir cómo quedan los pasos: nadie los espera para seguir.
function darDeAlta(): void {
  void marcarGuia({ despues: false });
  abrirNueva('guia');
}

const ACCIONES: Partial<Record<IdDePaso, () => unknown>> = {
  linux() {
    entrada.volverAGuia = true;
    vecinos.pintarLinux?.();
    mostrar('linux');
  },
  cuenta() {
    entrada.volverAGuia = true;
    mostrar('conexion');
  },
  // Los demás pasos esperan arriba.
  copia() {
    mostrar('asistente');
    return abrirCuentaEn(PARTES.copia);
  },
  avisos: pedirAvisos,
  carpetas: darDeAlta,
};

async function verPrueba(): Promise<void> {
  const { trabajo } = guia.actual?.prueba ?? {};
  if (!trabajo || !(await confirmarCambio(trabajo))) return;
  const abierta = await varemo.abrirPrueba();
  if (!abierta) return;
  volverAEntrar();
  vecinos.verPorRevisar?.(abierta);
}

function pegar(): void {
  pegando = true;
  if (guia.actual) pintarInicio(guia.actual);
  $('[data-paso="despacho"] .campo')?.focus();
}

function botonesDe(paso: PrimerPaso, { prueba }: EstadoDeGuia): Quiza<Node>[] {
  const { id, estado, corriendo, error } = paso;
  if (estado === 'hecho') {
    const ajustes = dichos.get(id)?.ajustes && (() => varemo.ajustesAvisos());
    return [
      id === 'prueba' && prueba.trabajo && boton('boton-vidrio', 'Ver el papel', verPrueba),
      ajustes && boton('boton-vidrio', 'Abrir la configuración', ajustes),
    ];
  }
  if (id === 'prueba') {
    if (corriendo) {
      const llave = prueba.espera?.llave;
      if (!llave) return [];
      return [
        conPregunta(boton('boton-vidrio', 'Arrancar ya'), 'guia:arrancar', () => ({
          q: QUITA.arrancar,
          alSi: async () => {
            const { error } = await varemo.arrancarYa({ llave });
            if (error) throw noSePudo(error);
            await leerGuia();
          },
        })),
      ];
    }
    const hacer = botonDelPaso(paso, error ? 'Volver a intentar' : paso.boton!);
    const mandar = () => vecinos.mandarDiagnostico?.('El papel de prueba no terminó.');
    return [
      error && boton('boton-texto', 'Mandar diagnóstico', mandar),
      conPregunta(hacer, 'guia:prueba', () => ({
        q: preguntaDe('papelDePrueba'),
        alSi: hacerLaPrueba,
      })),
    ];
  }
  if (id === 'despacho') return [!paso.actual && !pegando && botonDelPaso(paso, 'Conectar', pegar)];
  return [paso.boton && botonDelPaso(paso, paso.boton, ACCIONES[id])];
}

let reloj: ReturnType<typeof setTimeout> | undefined;

/**
 * Mientras se hace el papel de prueba, se ve cómo va; y si Claude Code tarda, si ya está su cuenta. Sólo cambia el renglón
 * que ya dice otra cosa.
 */
function seguirLoQueFalta(actual: EstadoDeGuia): void {
  clearTimeout(reloj);
  if (corre(actual.prueba.estado) || actual.tardaClaude)
    reloj = setTimeout(async () => {
      if (vistaActual === 'guia' && guia.modo === 'inicio' && !(await leerGuia()))
        seguirLoQueFalta(actual);
    }, CADA);
}

export function pintarInicio(actual: EstadoDeGuia): void {
  const renglones = actual.pasos.map((paso, i) => {
    const dicho = dichos.get(paso.id);
    return {
      paso,
      numero: i + 1,
      prueba: paso.id === 'prueba' ? actual.prueba : null,
      ...(paso.id === 'despacho' && { pegando, libros: [actual.sinNia, actual.sinNif] }),
      detalle: dicho?.texto ?? detalleDe(paso, actual),
      falla: dicho?.falla === true,
    };
  });
  ponerFilas($('#guia-pasos')!, renglones, {
    clave: ({ paso }) => paso.id,
    fila(renglon) {
      const { id, corriendo } = renglon.paso;
      const seSalta = id !== 'linux' && (!corriendo || renglon.prueba?.espera);
      return renglonDePaso(renglon, {
        botones: botonesDe(renglon.paso, guia.actual!),
        alSaltar: seSalta && (() => marcarGuia({ saltar: id })),
        debajo: debajoDe(renglon.paso, guia.actual!),
      });
    },
  });
  seguirLoQueFalta(actual);
}
