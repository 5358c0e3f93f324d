// Lo inventado que comparten varias escenas: empresas que no existen.
import type { AuditListEntry } from '../app/cimientos/nucleo/comun/registros.ts';
import { foto } from '../app/cimientos/nucleo/principal/ejemplo.ts';
import { comoTrabajo } from '../app/cimientos/puente/comun/trabajo.ts';
import { hasta, type Js } from './pagina.ts';

const auditoria = (
  empresa: string,
  { ejercicio = '2026', cerrado = null, ...cambios }: Partial<AuditListEntry> = {},
): AuditListEntry => ({
  trabajo: `/ejemplo/${empresa}`,
  empresa,
  identidad: null,
  ejercicio,
  existe: true,
  ejercicios: [ejercicio!],
  prueba: false,
  ejemplo: false,
  trabajando: false,
  cerrado,
  cerrados: cerrado === null ? {} : { [ejercicio!]: cerrado },
  firmas: { [ejercicio!]: { persona_id: 'p2', nombre: 'Julián Ortega' } },
  ...cambios,
});

/** Como la conoce la página. */
export const senaDe = ({ trabajo, ejercicio }: AuditListEntry) => comoTrabajo(trabajo, ejercicio);

/** La que se ve abierta. Su nombre es tan largo como los de verdad. */
export const EMPRESA = 'Distribuidora Ejemplo de Abarrotes y Bebidas del Bajío, S.A. de C.V.';

export const DEL_DESPACHO = [
  auditoria('Distribuidora Ejemplo', { empresa: EMPRESA }),
  auditoria('Comercial Muestra', { trabajando: true }),
  auditoria('Constructora y Arrendadora Modelo del Pacífico'),
  auditoria('Servicios Modelo', { ejercicio: '2025', cerrado: '2026-04-30' }),
];
export const CON_PENDIENTES = [
  auditoria('Comercial Muestra', { existe: false }),
  auditoria('Empresa Prueba', { prueba: true }),
];

/** Pone esas auditorías en la barra lateral. */
export async function conAuditorias(js: Js, auditorias: AuditListEntry[]): Promise<void> {
  foto.otras = auditorias;
  await js('varemo.auditorias().then(pintarAuditorias)');
  // El asistente también cambia lo que dice al abrir.
  await js("mostrar('asistente')");
  if (foto.abierta) await yaAbrioElChat(js);
}

/** Se puede escribir antes de que abra. */
const yaAbrioElChat = (js: Js) =>
  hasta(
    js,
    `!document.querySelector('#entrada-chat').disabled &&
      !document.querySelector('#texto-estado').textContent.startsWith('Conectando')`,
    10_000,
  );

/** La plática de la que se ve abierta empieza otra vez, como quien acaba de llegar a ella. */
export async function platicaNueva(js: Js): Promise<void> {
  await js("reiniciarChat(), habilitar(false), mostrar('asistente')");
  await yaAbrioElChat(js);
}

/** Un rato con una auditoría abierta, como quien ya trabaja. */
export async function enLaAbierta(js: Js, adentro: () => Promise<void>): Promise<void> {
  foto.abierta = DEL_DESPACHO[0]!.trabajo;
  await conAuditorias(js, DEL_DESPACHO);
  try {
    await adentro();
  } finally {
    Object.assign(foto, { abierta: null, otras: [] });
  }
}
