// Lo que llevó una auditoría en un ejercicio: lo que trabajó el asistente y lo que tomó revisarlo, de todos
// juntos. Un registro que está y no se deja leer es una falla, no un cero: un resumen toma el lugar del anterior.
import { join } from 'node:path';
import { anteriorDe, type Puerta } from '../../../cimientos/carpetas/principal/puerta.ts';
import { esRegistro } from '../../../cimientos/nucleo/comun/formas.ts';
import { delEjercicio } from '../../../cimientos/panel/principal/avance.ts';
import type { ResumenDeTiempo } from '../comun/informe.ts';

const DOS_DIAS_S = 48 * 3600;
/** Lo más que recibe la nube. */
const MAXIMO_S = 1e8;

const numero = (valor: unknown) => (Number.isFinite(valor) ? (valor as number) : 0);

/** El que ya no está, como estaba antes de su último cambio: de ahí sigue también el plugin. */
const leerSiEsta = async (puerta: Puerta, ruta: string) =>
  (await puerta.datos(ruta)) ? puerta.exigirJson(ruta) : puerta.leerJson(anteriorDe(ruta));

/** Los segundos que el asistente trabajó en las corridas de ese año. */
export async function delAgente(
  puerta: Puerta,
  trabajo: string,
  ejercicio: string,
): Promise<number> {
  const casa = join(trabajo, '_control', 'corridas');
  const duran = (await puerta.listar(casa)).map(async ({ nombre, carpeta }) => {
    // De una a medias todavía no se sabe.
    const estado = carpeta && (await puerta.leerJsonJuntos(join(casa, nombre, 'estado.json')));
    if (!esRegistro(estado) || String(estado.ejercicio) !== ejercicio) return 0;
    const paso = (Date.parse(String(estado.fin)) - Date.parse(String(estado.inicio))) / 1000;
    // Con la compu dormida nadie trabajaba.
    const dura = paso - numero(estado.durmio) * 60;
    return dura > 0 && dura < DOS_DIAS_S ? dura : 0;
  });
  return Math.round((await Promise.all(duran)).reduce((suma, una) => suma + una, 0));
}

export async function resumen(
  puerta: Puerta,
  trabajo: string,
  ejercicio: string,
): Promise<ResumenDeTiempo & { ejercicio: string }> {
  const [avance, tiempo, agente] = await Promise.all([
    leerSiEsta(puerta, join(trabajo, '_control', 'avance.json')),
    leerSiEsta(puerta, join(trabajo, '_control', 'tiempo.json')),
    delAgente(puerta, trabajo, ejercicio),
  ]);
  const papeles = delEjercicio(avance, ejercicio)?.papeles ?? [];
  const revisados = papeles.filter(({ estado }) => estado === 'revisado').length;
  const delAnio = esRegistro(tiempo) ? tiempo[ejercicio] : null;
  const { medidos, segundos } = esRegistro(delAnio) ? delAnio : {};
  return {
    ejercicio,
    papeles: papeles.length,
    revisados,
    medidos: Math.min(numero(medidos), revisados),
    segundos_revision: Math.min(Math.round(numero(segundos)), MAXIMO_S),
    segundos_agente: Math.min(agente, MAXIMO_S),
  };
}
