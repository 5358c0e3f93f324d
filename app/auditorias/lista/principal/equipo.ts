// Lo que esta compu y las demás de una auditoría se pasan por la carpeta de su equipo.

import type { CloudConfig } from '../../../cimientos/nube/comun/registros.ts';
import type {
  EquipoLleva,
  LoQueTrajo,
  TeamNoteCheck,
  UnionDelAlta,
} from '../../../cimientos/nucleo/comun/alta.ts';
import { esRegistro, textos } from '../../../cimientos/nucleo/comun/formas.ts';
import type { Anotar } from '../../../cimientos/nucleo/principal/aparte.ts';
import { avisar, type Estado } from '../../../cimientos/nucleo/principal/estado.ts';
import type { Registro } from '../../../cimientos/nucleo/principal/registro.ts';
import { ultimoJson } from '../../../cimientos/programas/principal/respuesta.ts';
import type { CorrerPrograma } from '../../../cimientos/programas/principal/tipos.ts';
import type { Respuestas } from '../../../cimientos/puente/comun/tabla.ts';
import { equipo as tabla } from '../comun/puente.ts';

interface Piezas {
  estado: Estado;
  registro: Pick<Registro, 'leerAlta' | 'leerRegistro'>;
  programa: CorrerPrograma;
  programaConCarpetas: CorrerPrograma;
  configNube: () => Promise<CloudConfig | null>;
  trabaja: (trabajo: string) => boolean;
  avisarAuditorias: () => void;
  anotar: Anotar;
}

/** Una carpeta que no contesta no detiene al formulario. */
const LIMITE = 20_000;
/** Lo más que tarda en leer y dejar lo del equipo. */
const LARGO = 120_000;
const ESTADOS = ['ok', 'no_llega', 'bajando', 'otra_carpeta', 'sin_carpeta'] as const;

const leerLoQueTrajo = (dicho: Record<string, unknown>): LoQueTrajo => ({
  ok: dicho.ok === true,
  de: textos(dicho.de),
  traido: textos(dicho.traido),
  archivos: textos(dicho.archivos),
  texto: typeof dicho.texto === 'string' ? dicho.texto : '',
});

export function crearEquipo(piezas: Piezas) {
  const { estado, programa, configNube } = piezas;

  const compartir = async (
    trabajo: string,
    ...args: string[]
  ): Promise<Record<string, unknown>> => {
    // La de ejemplo no sale de esta compu.
    if ((await piezas.registro.leerAlta(trabajo))?.ejemplo) return {};
    const opciones = { cwd: trabajo, limite: LARGO };
    const { salida } = await piezas.programaConCarpetas('en_equipo.py', args, opciones);
    const dicho = ultimoJson(salida);
    return esRegistro(dicho) ? dicho : {};
  };

  /** Si en esa carpeta está la nota de la auditoría a la que se une. */
  async function buscarNota(union: UnionDelAlta, equipo: string): Promise<TeamNoteCheck> {
    const { huella, identidad, nombre, ejercicio, carpetas } = union;
    const cual = huella ? ['--huella', huella] : ['--identidad', identidad || nombre];
    const lugares = carpetas.flatMap(({ rel }) => (rel ? ['--carpeta', rel] : []));
    const { salida } = await programa(
      'en_equipo.py',
      ['buscar', '--equipo', equipo, '--ejercicio', ejercicio, '--json', ...cual, ...lugares],
      { limite: LIMITE },
    );
    const dicho = ultimoJson(salida);
    const sana = esRegistro(dicho) && ESTADOS.some(uno => uno === dicho.estado);
    return sana ? (dicho as unknown as TeamNoteCheck) : { estado: 'error' };
  }

  /** Las auditorías que otras compus ya llevan con esa carpeta. */
  async function loQueLleva(equipo: string): Promise<EquipoLleva[]> {
    const { salida } = await programa('en_equipo.py', ['ver', '--equipo', equipo, '--json'], {
      limite: LIMITE,
    });
    const dicho = ultimoJson(salida);
    return Array.isArray(dicho) ? dicho : [];
  }

  async function publicar(trabajo: string): Promise<void> {
    if (await configNube()) await compartir(trabajo, 'publicar', '--json', '--espera', '10');
  }

  /** Lo que llegó solo y todavía no se le dice a quien prepara sus carpetas. */
  const porDecir = new Map<string, LoQueTrajo>();

  /** Trae lo nuevo de las otras compus de la auditoría abierta, y deja lo de ésta. */
  async function alDia(): Promise<void> {
    const trabajo = estado.carpeta;
    if (!trabajo || !(await configNube())) return;
    // Con el asistente a la mitad de algo, su nombre no cambia: será en la siguiente vuelta.
    const sinNombre = piezas.trabaja(trabajo) ? ['--sin-nombre'] : [];
    const dicho = await compartir(trabajo, 'traer', '--json', ...sinNombre);
    const { nombre } = dicho;
    if (textos(dicho.traido).length > 0) porDecir.set(trabajo, leerLoQueTrajo(dicho));
    if (!esRegistro(nombre) || nombre.cambio !== true) return;
    piezas.anotar('equipo: otra compu le cambió el nombre a la auditoría');
    piezas.avisarAuditorias();
    if (estado.carpeta !== trabajo) return;
    const [de, ahora] = [String(nombre.de ?? ''), String(nombre.ahora ?? '')];
    avisar(estado, tabla.alNombreAuditoria, { de, ahora });
  }

  const respuestas: Pick<Respuestas<typeof tabla>, 'traerEquipo'> = {
    async traerEquipo(trabajo) {
      // Sólo una de esta compu, aunque la persona ya se haya ido a otra.
      const suya = piezas.registro.leerRegistro().recientes.includes(trabajo);
      const dicho = suya ? await compartir(trabajo, 'traer', '--json', '--espera', '20') : {};
      const trajo = leerLoQueTrajo(dicho);
      const antes = porDecir.get(trabajo);
      porDecir.delete(trabajo);
      return trajo.traido.length === 0 && antes ? antes : trajo;
    },
  };

  return { buscarNota, loQueLleva, publicar, alDia, respuestas };
}
