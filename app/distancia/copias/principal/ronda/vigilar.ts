// Cuándo cambió lo que lleva la copia de la auditoría abierta. Sólo se miran fechas: se pregunta a cada rato.
import { join } from 'node:path';
import type { Puerta } from '../../../../cimientos/carpetas/principal/puerta.ts';
import { MINUTO } from '../../../../cimientos/nucleo/principal/reloj.ts';
import type { Publicar } from './publicar.ts';

const ARCHIVOS_VISTA = [
  'avance.json',
  'aprobaciones.jsonl',
  'decisiones.jsonl',
  'pendientes.json',
  'correcciones.json',
  'solicitudes.json',
  'confirmaciones.json',
  'posteriores.json',
  'legajo.json',
  'alta.json',
  'toma_celular.json',
  // Lo que pregunta el asistente se contesta también desde la copia; lo que contesta una persona queda sellado.
  'preguntas.json',
  'sellos.jsonl',
  // Lo que detiene el informe: quién del equipo confirmó su independencia, cada riesgo, los saldos iniciales y el balance.
  'independencia_anual.json',
  'riesgos.json',
  'saldos_iniciales.json',
  'cuadre_final.json',
  // Lo que se halló mal en los estados se anota después de terminar su papel.
  'estimaciones.json',
  'revelaciones.json',
  // Lo que el asistente deja para que lo decida quien firma, que puede no tener otra cosa que esta copia.
  'marcha.json',
  'senales.json',
  'auditable.json',
  // Lo que cambia si la auditoría lleva revisión de calidad, y si hay que aprobar su planeación.
  'observaciones.json',
  'politicas.json',
  // El cambio que alguien le pidió a un papel, antes de que lo apruebe quien no lo sabe; y a quién se espera de fuera.
  'mejoras.jsonl',
  // Y lo que alguien le cambió a mano.
  'cambios_fuera.json',
  'litigios.json',
  'grupo.json',
  // En qué difieren los papeles de los que hizo el equipo.
  'contra_equipo.json',
];

/** Sin cambios este rato, ya se acabó de escribir. Un papel que se escribe todo el día tampoco espera más de dos. */
const QUIETA = MINUTO;
const LO_MAS = 2 * MINUTO;

const esNota = (nombre: string) => /\.(?:md|markdown)$/i.test(nombre);

/** Cambia cuando cambia algo de lo que lleva su copia. */
export async function firmaVista(puerta: Pick<Puerta, 'listar'>, trabajo: string): Promise<string> {
  const [control, junto] = await Promise.all([
    puerta.listar(join(trabajo, '_control')),
    puerta.listar(trabajo),
  ]);
  const fechas = new Map(control.map(({ nombre, cambio }) => [nombre, cambio]));
  const notas = junto
    .filter(({ carpeta, nombre }) => !carpeta && esNota(nombre))
    .map(({ nombre, cambio }) => [nombre, cambio] as const)
    .sort(([una], [otra]) => (una < otra ? -1 : 1));
  const entregas = junto.find(({ nombre }) => nombre === 'entregas')?.cambio ?? 0;
  const suyas = ARCHIVOS_VISTA.map(nombre => fechas.get(nombre) ?? 0);
  return JSON.stringify([trabajo, ...suyas, notas, entregas]);
}

interface Piezas {
  puerta: Pick<Puerta, 'listar'>;
  abierta: () => string | null;
  prendida: () => boolean;
  publicando: () => boolean;
  /** Alguien está viendo su copia ahora. */
  laMiran: (trabajo: string) => boolean;
  publicarVista: Publicar;
  ahora?: () => number;
}

export function crearVigilar(piezas: Piezas) {
  const { abierta, prendida, puerta, ahora = Date.now } = piezas;
  /** `desde`: el primer cambio que falta de publicar. */
  let cambio: { trabajo: string; firma: string; desde: number | null; ultimo: number } | null =
    null;

  return async function vigilarVista(): Promise<void> {
    const trabajo = abierta();
    if (!trabajo || !prendida()) return;
    // Una carpeta que no contesta no dice que algo cambió.
    const firma = await firmaVista(puerta, trabajo).catch(() => null);
    if (firma === null || abierta() !== trabajo) return;
    const t = ahora();
    if (cambio?.trabajo !== trabajo) {
      cambio = { trabajo, firma, desde: null, ultimo: t };
      return;
    }
    if (firma !== cambio.firma)
      Object.assign(cambio, { firma, desde: cambio.desde ?? t, ultimo: t });
    if (cambio.desde === null || piezas.publicando()) return;
    const toca =
      t - cambio.ultimo >= QUIETA || t - cambio.desde >= LO_MAS || piezas.laMiran(trabajo);
    if (!toca) return;
    cambio.desde = null;
    void piezas.publicarVista([trabajo]).catch(() => {});
  };
}
