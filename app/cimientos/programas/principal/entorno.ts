// El entorno de todo lo que corre a Claude Code o abre una sesión suya.
import { existsSync } from 'node:fs';
import { join, posix, win32 } from 'node:path';
import type { Linux } from '../../linux/principal/tipos.ts';
import { esRegistro } from '../../nucleo/comun/formas.ts';
import { leerJsonYa } from '../../nucleo/principal/archivos.ts';
import type { Sistema } from '../../nucleo/principal/sistema.ts';
import { agentesAlaVez, memoriaEnGb } from '../comun/agentes.ts';
import { crearCasaVaremo } from './casa.ts';
import type { Interprete } from './interprete.ts';

interface Piezas {
  sistema: Sistema;
  linux: Linux;
  interprete: Interprete;
  /** El plan de Claude de esta compu (`pro`, `max_5x`…), si se sabe. */
  plan?: () => string | null;
  /** La nube avisó que la versión más nueva de Claude Code falla: lo que se abra no se actualiza. */
  frenado?: () => boolean;
}

/** Si hay leyes que citar: las de la aplicación o las que subió el despacho. */
function hayNormas(normas: string): boolean {
  if (existsSync(join(normas, 'INDICE.json'))) return true;
  const propias = leerJsonYa(join(normas, 'mias', 'mias.json'));
  return (
    Array.isArray(propias) &&
    propias.some(libro => /^[0-9a-f]{12}$/.test(String((libro as { id?: unknown } | null)?.id)))
  );
}

/** Lo que Claude Code puso o la persona tiene en su terminal: le ganaría a lo que pide la aplicación. */
const DE_LA_TERMINAL = [
  'CLAUDECODE',
  'CLAUDE_CODE_EFFORT_LEVEL',
  'CLAUDE_CODE_SAFE_MODE',
  'CLAUDE_CODE_SIMPLE',
  'CLAUDE_CODE_RESTRICTED',
];

/** Con qué sale a internet y qué certificados reconoce. */
const CONECTA =
  /^((https?|no|all)_proxy|NODE_EXTRA_CA_CERTS|SSL_CERT_FILE|CLAUDE_CODE_(CERT_STORE|CLIENT_\w+))$/i;

/** De lo que la persona le puso a su Claude Code, sólo lo que hace falta para conectarse: lo demás no entra. */
function comoSeConecta(configuracion: string): NodeJS.ProcessEnv {
  const leido = leerJsonYa(join(configuracion, 'settings.json'));
  const { env } = esRegistro(leido) ? leido : {};
  const suyas = Object.entries(esRegistro(env) ? env : {});
  return Object.fromEntries(
    suyas.flatMap(([cual, valor]) =>
      CONECTA.test(cual) && typeof valor === 'string' ? [[cual, valor]] : [],
    ),
  );
}

/** Contesta un entorno nuevo cada vez, con lo que valga en ese momento. */
export function crearEntorno(piezas: Piezas): () => NodeJS.ProcessEnv {
  const { sistema, linux, interprete, plan, frenado } = piezas;
  const { PYTHON, PYTHON_ENTORNO } = interprete;
  const casaVaremo = crearCasaVaremo(sistema, linux);
  const rutas = sistema.plataforma === 'win32' ? win32 : posix;

  return () => {
    const entorno: NodeJS.ProcessEnv = {
      ...sistema.entorno,
      // Los conectores de la cuenta de la persona no entran a una auditoría: por ahí saldrían datos.
      ENABLE_CLAUDEAI_MCP_SERVERS: 'false',
    };
    for (const suya of DE_LA_TERMINAL) delete entorno[suya];
    // El plugin pide `python3`, y tiene que ser el de la aplicación.
    if (!linux.activo() && PYTHON !== null && rutas.isAbsolute(PYTHON))
      entorno.PATH = [rutas.dirname(PYTHON), sistema.entorno.PATH]
        .filter(Boolean)
        .join(rutas.delimiter);
    Object.assign(entorno, PYTHON_ENTORNO, { PYTHONUTF8: '1' });
    // Un asistente suplente tampoco usa la cuenta de la terminal: la suya es de estos datos.
    if (sistema.instalada || sistema.entorno.VAREMO_CLAUDE)
      entorno.CLAUDE_CONFIG_DIR = join(linux.activo() ? casaVaremo() : sistema.datos, 'claude');
    // La instalada tiene su propia carpeta, y ahí nadie pone nada.
    else if (!linux.activo())
      Object.assign(
        entorno,
        comoSeConecta(entorno.CLAUDE_CONFIG_DIR || join(sistema.casa, '.claude')),
      );
    const normas = join(sistema.datos, 'normas');
    if (hayNormas(normas)) entorno.VAREMO_NORMAS = normas;
    entorno.VAREMO_AGENTES = String(agentesAlaVez(sistema.memoria));
    entorno.VAREMO_MEMORIA_GB = String(memoriaEnGb(sistema.memoria));
    const suPlan = plan?.();
    if (suPlan) entorno.VAREMO_PLAN = suPlan;
    if (frenado?.()) entorno.DISABLE_AUTOUPDATER = '1';
    return entorno;
  };
}
