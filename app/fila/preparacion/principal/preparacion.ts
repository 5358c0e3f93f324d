// La preparación de una auditoría: el primer trabajo largo del asistente, que revisa todo el legajo
// del año pasado. El plugin anota cómo va; aquí se lee.
import { join } from 'node:path';
import { puerta } from '../../../cimientos/carpetas/principal/puerta.ts';
import { siCambio } from '../../../cimientos/carpetas/principal/si_cambio.ts';
import { ejerciciosDe } from '../../../cimientos/nucleo/comun/altas.ts';
import { esRegistro } from '../../../cimientos/nucleo/comun/formas.ts';
import { anoPedido } from '../../../cimientos/nucleo/principal/ano.ts';
import type { Registro } from '../../../cimientos/nucleo/principal/registro.ts';
import type { MedidaDePreparacion } from '../comun/panel.ts';

export interface PreparationRecord {
  /** «en_curso» mientras corre, «lista» cuando acabó. */
  estado?: string;
  pausa?: {
    /** «limite» si la pausó el límite de uso; cualquier otra cosa es que la pausó la persona. */
    por?: string;
    /** Cuándo sigue sola, en segundos. */
    sigue?: number;
    desde?: string;
  } | null;
  nota?: string;
  inicio?: string;
  tardo_min?: number;
  medida?: { legajo?: { mb?: number } };
}

/** La de cada año. */
const preparacionesDe = siCambio(dicho => {
  const ejercicios = esRegistro(dicho) && esRegistro(dicho.ejercicios) ? dicho.ejercicios : {};
  return new Map(
    Object.entries(ejercicios).map(([ejercicio, suyo]) => [
      ejercicio,
      (esRegistro(suyo) && (suyo.preparacion as PreparationRecord | undefined)) || null,
    ]),
  );
});

const UN_MINUTO = 60_000;

export function crearPreparaciones(registro: Pick<Registro, 'leerAlta' | 'leerRegistro'>) {
  let medidas: { cuando: number; lista: Promise<MedidaDePreparacion[]> } | null = null;
  const legajos = new Map<string, { fecha: number; mb: number }>();

  /** La del año en que se pregunta; sin decir cuál, la que está en curso o, si ninguna, la última. */
  async function prepDe(trabajo: string): Promise<PreparationRecord | null> {
    const dicho = anoPedido(trabajo);
    const ejercicios = dicho ? [dicho] : ejerciciosDe(await registro.leerAlta(trabajo));
    if (ejercicios.length === 0) return null;
    const todas = await preparacionesDe(join(trabajo, '_control', 'avance.json'));
    const suyas = ejercicios.map(uno => todas.get(uno) ?? null);
    return suyas.findLast(una => una?.estado === 'en_curso') ?? suyas.at(-1) ?? null;
  }

  async function medida(trabajo: string): Promise<MedidaDePreparacion[]> {
    // La de ejemplo nunca se preparó.
    if ((await registro.leerAlta(trabajo))?.ejemplo) return [];
    const { estado, tardo_min: tardo, medida: suya } = (await prepDe(trabajo)) ?? {};
    if (estado !== 'lista' || typeof tardo !== 'number') return [];
    return [{ tardo_min: tardo, legajo_mb: suya?.legajo?.mb ?? (await legajoMb(trabajo)) }];
  }

  const medir = async () => {
    // La que no se deja leer no detiene el panel de otra.
    const todas = registro.leerRegistro().recientes.map(una => medida(una).catch(() => []));
    return (await Promise.all(todas)).flat();
  };

  /** Lo que tardaron las que ya acabaron en esta compu. */
  function medidasPreparacion(ahora = Date.now()): Promise<MedidaDePreparacion[]> {
    if (!medidas || ahora - medidas.cuando >= UN_MINUTO)
      medidas = { cuando: ahora, lista: medir() };
    return medidas.lista;
  }

  /** Cuántos MB pesa el legajo del año pasado, o null si no se sabe. */
  async function legajoMb(trabajo: string): Promise<number | null> {
    const ruta = join(trabajo, '_control', 'legajo_lista.tsv');
    try {
      // Se pregunta a cada rato y la lista puede ser enorme: se lee otra vez sólo si cambió.
      const fecha = (await puerta.datos(ruta))?.cambio;
      if (fecha === undefined) return null;
      const leido = legajos.get(trabajo);
      if (leido?.fecha === fecha) return leido.mb;
      let octetos = 0;
      for (const renglon of ((await puerta.leer(ruta)) ?? '').split('\n').slice(1))
        octetos += Number(renglon.split('\t')[1]) || 0;
      const mb = Math.round(octetos / 1e5) / 10;
      legajos.set(trabajo, { fecha, mb });
      return mb;
    } catch {
      return null;
    }
  }

  return { prepDe, medidasPreparacion, legajoMb };
}

export type Preparaciones = ReturnType<typeof crearPreparaciones>;
