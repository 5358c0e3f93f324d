// Lo que alguien escribe para su despacho y la nube guarda como viene, en claro. Todo sale por aquí: antes se le busca lo que
// sea de un cliente.
import { esRegistro, textos } from '../../nucleo/comun/formas.ts';
import type { Anotar } from '../../nucleo/principal/aparte.ts';
import { leerNegativa, ultimoJson } from '../../programas/principal/respuesta.ts';
import type { CorrerPrograma } from '../../programas/principal/tipos.ts';
import { enumerar } from '../../texto/comun/enumerar.ts';
import type { Hallazgo } from '../comun/envio.ts';
import type { CloudConfig, CloudReply } from '../comun/registros.ts';
import { conJson } from './pedir.ts';

/** Como `conJson`. Si trae algo de un cliente no sale, y contesta que no con lo que hay que quitar. */
export type MandarEscrito = (
  config: CloudConfig,
  ruta: string,
  cuerpo: object,
) => Promise<CloudReply>;

/** Lo que nadie escribe: fechas, señas, un nombre cifrado y lo que se elige de una lista. Cualquier otro texto se revisa. */
const SIN_ESCRIBIR: ReadonlySet<string> = new Set([
  ...['anio', 'ejercicio', 'fecha', 'para', 'version', 'visto', 'pasa'],
  ...['id', 'empresa', 'huella', 'nombre', 'riesgo', 'componente', 'inspector', 'responsable'],
  ...['tipo', 'clase', 'categoria', 'complejidad', 'decision', 'estado', 'origen', 'valor'],
  ...['respuestas', 'quitar', 'parametros', 'puntaje'],
]);

type Escrito = [campo: string, texto: string];

function loEscrito(valor: unknown, campo = ''): Escrito[] {
  if (typeof valor === 'string') return valor.trim() ? [[campo, valor]] : [];
  if (Array.isArray(valor)) return valor.flatMap(uno => loEscrito(uno, campo));
  if (!esRegistro(valor)) return [];
  return Object.entries(valor).flatMap(([clave, suyo]) =>
    SIN_ESCRIBIR.has(clave) ? [] : loEscrito(suyo, clave),
  );
}

interface Piezas {
  programa: CorrerPrograma;
  /** Los argumentos con que un programa sabe cómo se llaman los clientes. */
  nombres: () => Promise<readonly string[]>;
  anotar: Anotar;
}

const LIMITE = 60_000;
const SIN_REVISAR =
  'No se guardó: tu compu no pudo revisar que no lleve datos de un cliente. Vuelve a intentarlo en un momento.';

const porQuitar = (quitar: readonly Hallazgo[]) =>
  `No se guardó, porque aquí no van datos de tus clientes. Quita ${enumerar(
    quitar.map(({ que, porque }) => `“${que}” (${porque})`),
  )}.`;

const no = (error: string): CloudReply => ({ codigo: 400, datos: { error } });

export function crearMandarEscrito({ programa, nombres, anotar }: Piezas): MandarEscrito {
  async function revisar(escrito: Escrito[], gente: readonly string[]): Promise<string | null> {
    const { salida } = await programa(
      'comentarios.py',
      ['en_claro', '--desde', '-', '--json', ...(await nombres())],
      { entrada: JSON.stringify({ escrito, gente }), limite: LIMITE },
    );
    const dicho = ultimoJson(salida) as {
      ok?: boolean;
      quitar?: Hallazgo[];
      error?: string;
    } | null;
    if (dicho?.ok) return null;
    if (dicho?.quitar?.length) return porQuitar(dicho.quitar);
    anotar(`no se revisó lo escrito: ${leerNegativa(salida).error.slice(0, 200) || 'sin salida'}`);
    return dicho?.error ?? SIN_REVISAR;
  }

  return async (config, ruta, cuerpo) => {
    const escrito = loEscrito(cuerpo);
    if (escrito.length > 0) {
      // De la gente del despacho sí se habla ahí.
      const r = await conJson(config, '/v1/despacho/calidad');
      if (r.codigo !== 200 && r.codigo !== 404) return r;
      const gente = Array.isArray(r.datos?.gente) ? r.datos.gente : [];
      const trae = await revisar(escrito, textos(gente.map(una => una?.nombre)));
      if (trae) return no(trae);
    }
    return conJson(config, ruta, cuerpo);
  };
}
