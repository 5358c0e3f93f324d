// Las copias de un despacho inventado, para las fotos: se arman, se cifran y se abren como las de verdad, sin la nube.
import { writeFileSync } from 'node:fs';
import { join } from 'node:path';
import type { Base } from '../../../cimientos/nucleo/principal/base.ts';
import { comoTrabajo } from '../../../cimientos/nucleo/principal/estado.ts';
import { ultimoJson } from '../../../cimientos/programas/principal/respuesta.ts';
import type { Respuestas } from '../../../cimientos/puente/comun/tabla.ts';
import type { Cual } from '../comun/de_esa.ts';
import { quienLleva } from '../comun/nombres.ts';
import { pedidoVencido, textoPedido } from '../comun/pedidos.ts';
import type { copiasDelDespacho as tabla } from '../comun/puente.ts';
import type { CopyEntry, CopyListing, PaperRequest, QuienMiraLaTabla } from '../comun/registros.ts';
import { VACIA } from '../comun/tabla.ts';
import { comoListado, type Lista, porQueNo } from './lista/bajar.ts';

export type CasoDeCopias = keyof typeof CASOS | 'sin_red_guardado';

/** Lo que una escena de fotos puede cambiar. */
export const foto = {
  como: null as CasoDeCopias | null,
  /** Las copias de una auditoría se ven en una sola. */
  juntas: false,
  /** La auditoría de esta compu que es la primera. */
  mia: null as string | null,
  /** De cuál auditoría de esta compu se arma la primera, en lugar de la abierta. */
  trabajo: null as string | null,
  pedidos: [] as PaperRequest[],
};

/** A cada auditoría, lo suyo, en el orden en que vienen. */
const cada = (r: CopyListing, ...suyo: Partial<CopyEntry>[]): CopyListing => {
  const empresas = [...new Set((r.vistas ?? []).map(({ empresa }) => empresa))];
  return {
    ...r,
    vistas: (r.vistas ?? []).map(una => ({ ...una, ...suyo[empresas.indexOf(una.empresa)] })),
  };
};

const SIN_RED: CopyListing = { sin_red: true, vistas: [], error: 'La nube no contesta.' };

const CASOS = {
  apagada: () => ({ copia: false, vistas: [] }),
  ninguna: () => VACIA,
  mias: r =>
    cada({ ...r, todas: false }, { porque: 'firma' }, { porque: 'sin_socio', sin_socio: true }),
  mias_ninguna: () => ({ ...VACIA, todas: false }),
  /** Una con su revisión de calidad en curso y otra del año pasado, ya cerrada. */
  titular: r => {
    const [una, otra] = r.vistas ?? [];
    const calidad = { situacion: 'en_revision', revisor: 'p1' } as const;
    const te_espera = { ...una?.resumen?.te_espera, calidad };
    return cada(
      r,
      { porque: 'todas', sin_socio: true, resumen: { ...una?.resumen, socio_id: null, te_espera } },
      {
        porque: 'todas',
        ejercicio: '2025',
        cerrado: true,
        resumen: { ...otra?.resumen, ejercicio: '2025', legajo: 'cerrado' },
      },
    );
  },
  sin_red: () => SIN_RED,
  certificados: () => ({ ...SIN_RED, certificados: true }),
  sin_python: () => porQueNo({ salida: '', sinPython: true }),
  sin_linux: () => porQueNo({ salida: '', sinLinux: true }),
} satisfies Record<string, (r: CopyListing) => CopyListing>;

interface Piezas extends Pick<Base, 'abierta' | 'datos' | 'programa'> {
  carpeta: () => string;
}

export function crearListaDeFoto({ abierta, carpeta, datos, programa }: Piezas): Lista {
  let ejemplo: Promise<CopyListing> | null = null;
  let vista: { t: number; r: CopyListing } | null = null;

  async function armar(): Promise<CopyListing> {
    const trabajo = foto.trabajo ?? abierta();
    const { salida } = await programa('vista.py', [
      'ejemplo',
      '--json',
      '--salida',
      carpeta(),
      ...(trabajo ? ['--trabajo', trabajo] : []),
    ]);
    return comoListado(ultimoJson(salida)) ?? VACIA;
  }

  /** Lo que de verdad se ve sin la nube, de lo que ya estaba. */
  async function conLaNubeCallada(): Promise<CopyListing> {
    const config = join(datos, 'nube_callada.json');
    const [url, licencia] = ['http://127.0.0.1:9', 'varemo_foto.llave'];
    writeFileSync(config, JSON.stringify({ url, licencia, compu: '1' }));
    const { salida } = await programa('vista.py', ['bajar', '--json'], {
      conEntorno: { VAREMO_VISTAS: carpeta(), VAREMO_NUBE: config },
    });
    return comoListado(ultimoJson(salida)) ?? SIN_RED;
  }

  const lista: Lista = {
    bajarPronto: forzar => lista.bajarVistas(forzar),
    async bajarVistas(forzar = false) {
      if (forzar) ejemplo = null;
      ejemplo ??= armar();
      const todas = await ejemplo;
      const r =
        foto.como === 'sin_red_guardado'
          ? await conLaNubeCallada()
          : foto.como
            ? CASOS[foto.como](todas)
            : todas;
      vista = { t: Date.now(), r };
      return r;
    },
    ultima: () => vista,
    copias: () => vista?.r.vistas ?? [],
    olvidar: () => {
      vista = null;
    },
  };
  return lista;
}

export function conocidasDeFoto(
  r: CopyListing | undefined,
): Pick<QuienMiraLaTabla, 'mias' | 'compu'> {
  const [una] = r?.vistas ?? [];
  if (!una || !foto.mia) return {};
  return {
    mias: { [`${una.empresa}:${una.ejercicio}`]: comoTrabajo(foto.mia, una.ejercicio) },
    compu: una.compu,
  };
}

export function crearEjemplo(copiasDe: (cual: Cual) => CopyEntry[]) {
  const verlos = () =>
    foto.pedidos.map(uno => ({
      ...uno,
      texto: textoPedido(uno, uno.quien) ?? '',
      vencido: uno.vencido ?? pedidoVencido(uno, Date.now()),
    }));
  return {
    pedirPapel({ archivo = 'el papel', compu, copia: { empresa, ejercicio }, papel }) {
      const copia = copiasDe({ empresa, ejercicio, compu }).find(una => una.compu === compu);
      const nuevo: PaperRequest = {
        id: 'f'.repeat(32),
        empresa,
        compu,
        papel,
        archivo,
        estado: 'pedido',
        t: Date.now(),
        quien: quienLleva(copia ?? {}),
        en_linea: copia?.en_linea === true,
      };
      foto.pedidos = [...foto.pedidos.filter(uno => uno.papel !== papel), nuevo];
      return { ok: true, pedidos: verlos() };
    },
    pedidosVista: verlos,
    abrirCopiaPapel(id) {
      const suyo = foto.pedidos.find(uno => uno.id === id && uno.estado === 'listo');
      return suyo ? { ok: true, abierta: suyo.papel } : { error: 'Ese papel todavía no llega.' };
    },
  } satisfies Partial<Respuestas<typeof tabla>>;
}
