// «Ver la norma»: lleva una cita a donde se lee. Sólo la persona abre estas páginas, y su dirección sale de
// la cita y del índice de las leyes, nunca de algo que llegó de fuera.
import { join } from 'node:path';
import { esRegistro } from '../../../cimientos/nucleo/comun/formas.ts';
import { leerJson } from '../../../cimientos/nucleo/principal/archivos.ts';
import type { AbrirArchivo } from '../../../cimientos/rutas/principal/abrir.ts';
import { hablaDeNif, leyCitada, nifDe, paginaLey, paginaNia } from '../comun/norma.ts';
import type { NormOpened } from '../comun/puente.ts';
import type { Mias } from './mias.ts';

const DE_NIA =
  'Se abrió en tu navegador la versión oficial gratuita, la de Nueva Zelanda: el mismo texto del IAASB y la misma numeración. La del ejemplar del IMCP puede variar: compárala con tu libro.';
const DE_LEY =
  'Se abrió en tu navegador su texto oficial, el de la Cámara de Diputados, en su última reforma: busca ahí el artículo.';
const DE_NIF = 'Se abrió el libro de las NIF de tu despacho: busca ahí la norma y su párrafo.';
const SIN_NIF =
  'Las NIF no tienen texto oficial gratuito: sube el libro de tu despacho en “Mis normas” y desde ahí se abre.';
const SIN_BAJAR =
  'todavía no se baja a tu compu. En cuanto llegue, desde aquí se abre su texto oficial.';
const SIN_PAGINA = 'De esta norma no hay una página oficial gratuita: búscala en tu libro.';
const SIN_NAVEGADOR = 'No se pudo abrir tu navegador.';

interface Piezas {
  biblioteca: string;
  mias: Pick<Mias, 'carpeta' | 'leer'>;
  abrir: AbrirArchivo;
  abrirDireccion: (url: string) => Promise<boolean>;
}

export const crearVerNorma =
  ({ biblioteca, mias, abrir, abrirDireccion }: Piezas) =>
  async (dicha: unknown): Promise<NormOpened> => {
    const cita = String(dicha ?? '').slice(0, 500);
    const enNavegador = async (pagina: { nombre: string; url: string }, texto: string) =>
      (await abrirDireccion(pagina.url).catch(() => false))
        ? { ok: true as const, ...pagina, texto }
        : { error: SIN_NAVEGADOR };

    const nia = paginaNia(cita);
    if (nia) return enNavegador(nia, DE_NIA);

    const indice = await leerJson(join(biblioteca, 'INDICE.json'));
    const normas = esRegistro(indice) && esRegistro(indice.normas) ? indice.normas : {};
    const ley = paginaLey(cita, clave => {
      const suya = Object.hasOwn(normas, clave) ? normas[clave] : null;
      return esRegistro(suya) ? suya.url : null;
    });
    if (ley) return enNavegador(ley, DE_LEY);

    const nombre = nifDe(cita);
    const [libro] = (await mias.leer().catch(() => []))
      .filter(({ tipo }) => tipo === 'nif')
      .sort((a, b) => (b.edicion ?? '').localeCompare(a.edicion ?? ''));
    if (nombre && libro) {
      const abierto = await abrir(join(mias.carpeta, libro.archivo));
      if ('error' in abierto) return { error: abierto.error };
      const copia = 'copia' in abierto && abierto.copia && `${abierto.copia.titulo}.`;
      return { ok: true, nombre, texto: [DE_NIF, copia].filter(Boolean).join(' ') };
    }
    if (hablaDeNif(cita)) return { error: SIN_NIF };
    const sinBajar = leyCitada(cita);
    // Una tarjeta puede citar dos, y lo que pasó con ellas se lee en el mismo lugar.
    return { error: sinBajar ? `${sinBajar.nombre}: ${SIN_BAJAR}` : SIN_PAGINA };
  };
