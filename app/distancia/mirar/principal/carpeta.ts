// Lo que trae la copia de una auditoría, leído con los mismos lectores que el panel de una de esta compu. Lo que allá
// contesta un programa viaja ya contestado, en `calculado/`.
import { join } from 'node:path';
import { contadoDesdeHoy, paraVer as verFechas } from '../../../agenda/fechas/comun/ver.ts';
import { clavesDeLasVisitas } from '../../../agenda/visitas/principal/crear.ts';
import { puerta } from '../../../cimientos/carpetas/principal/puerta.ts';
import type { QuienFirma } from '../../../cimientos/nube/comun/derechos.ts';
import { esRegistro, registros } from '../../../cimientos/nucleo/comun/formas.ts';
import type { Alta } from '../../../cimientos/nucleo/comun/registros.ts';
import type { Avance } from '../../../cimientos/panel/comun/avance.ts';
import { delEjercicio } from '../../../cimientos/panel/principal/avance.ts';
import { nuevaVuelta } from '../../../cimientos/panel/principal/fuentes.ts';
import { paraVer as verPedido } from '../../../dudas/cliente/comun/ver.ts';
import { loQueChoco } from '../../../dudas/correcciones/principal/clave.ts';
import { clavesDeLosPendientes } from '../../../dudas/pendientes/principal/clave.ts';
import { ARCHIVO as CONTRA_EQUIPO } from '../../../equipo/comparacion/comun/leer.ts';
import { claveDeLasMejoras } from '../../../papeles/mejoras/principal/crear.ts';

export interface Encabezado {
  empresa: string;
  ejercicio: string;
  hora: string | null;
  /** Con qué versión de Varemo se publicó, y quién. */
  app: string | null;
  compu: { persona?: string; compu_nombre?: string };
  piezas: unknown;
}

const texto = (valor: unknown) => (typeof valor === 'string' ? valor : '');

/** Lo que falta o no se deja leer cuenta como que no viene. */
const json = (carpeta: string, ...ruta: string[]): Promise<unknown> =>
  puerta.leerJson(join(carpeta, ...ruta)).catch(() => null);

/** Null si esa carpeta no es una copia. */
export async function leerEncabezado(
  carpeta: string,
  ejercicio: unknown = '',
): Promise<Encabezado | null> {
  const dicho = await json(carpeta, 'VISTA.json');
  if (!esRegistro(dicho) || dicho.solo_ver !== true) return null;
  const compu = esRegistro(dicho.compu) ? dicho.compu : {};
  return {
    empresa: texto(dicho.empresa),
    ejercicio: String(dicho.ejercicio || ejercicio || ''),
    hora: texto(dicho.hora) || null,
    app: texto(dicho.app) || null,
    piezas: dicho.piezas,
    compu: { persona: texto(compu.persona), compu_nombre: texto(compu.nombre) },
  };
}

function quienFirma(alta: unknown, ejercicio: string): QuienFirma | null {
  const suya = esRegistro(alta) ? alta : {};
  const deEseAnio = (suya as Alta).ejercicios?.[ejercicio]?.socio_firma;
  const firma = esRegistro(suya.socio_firma) ? suya.socio_firma : deEseAnio;
  return firma?.persona_id
    ? { persona_id: String(firma.persona_id), nombre: texto(firma.nombre) || null }
    : null;
}

export async function leerCopia(carpeta: string, { empresa, ejercicio }: Encabezado) {
  const vuelta = nuevaVuelta(carpeta, puerta);
  const control = (nombre: string) => json(carpeta, '_control', nombre);
  const calculado = (nombre: string) => json(carpeta, 'calculado', nombre);
  const avance = delEjercicio(await control('avance.json'), ejercicio);

  const suyo = async (): Promise<Avance | null> => avance;
  const { pendientes, cliente } = clavesDeLosPendientes(
    suyo,
    async () => ({ empresa }),
    async () => ejercicio,
  );
  const siSeLee = <T>(leida: Promise<T>): Promise<T | null> => leida.catch(() => null);
  const [alta, calendario, chocaron, contraEquipo, entregas, legajo, preguntas, toma, enOtras] =
    await Promise.all([
      control('alta.json'),
      calculado('calendario.json'),
      calculado('correcciones.json'),
      control(CONTRA_EQUIPO),
      calculado('entregas.json'),
      control('legajo.json'),
      calculado('preguntas.json'),
      control('toma_celular.json'),
      calculado('en_otras.json'),
    ]);
  const faltan = await calculado('libros_que_faltan.json');
  const rutina = await calculado('rutina.json');
  const dicho = esRegistro(calendario) ? calendario : null;
  return {
    avance,
    pendientes: await siSeLee(pendientes(vuelta)),
    cliente: await siSeLee(cliente(vuelta)),
    visitas: await siSeLee(clavesDeLasVisitas(suyo).visitas(vuelta)),
    mejoras: (await siSeLee(claveDeLasMejoras(() => null)(vuelta))) ?? [],
    correcciones: loQueChoco(esRegistro(chocaron) ? chocaron : null),
    firma: quienFirma(alta, ejercicio),
    fechas: verFechas(contadoDesdeHoy(dicho)),
    pedidoAlCliente: verPedido(dicho),
    calendario: dicho,
    contraEquipo,
    legajo,
    preguntas,
    toma,
    enOtras,
    librosQueFaltan: esRegistro(faltan)
      ? { nia: faltan.nia === true, nif: faltan.nif === true }
      : null,
    aMano: esRegistro(rutina) && rutina.a_mano === true,
    entregas: registros(entregas),
  };
}

export type Copia = Awaited<ReturnType<typeof leerCopia>>;
