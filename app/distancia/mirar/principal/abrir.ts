// La copia que se está viendo: de cuál es, qué enseña y a qué compu le toca lo que se decida en ella.
import { join } from 'node:path';
import type { MientrasNoEstabas } from '../../../agenda/mientras/comun/panel.ts';
import type { Puerta } from '../../../cimientos/carpetas/principal/puerta.ts';
import type { WhoAmI } from '../../../cimientos/nube/comun/registros.ts';
import { delEjercicio } from '../../../cimientos/panel/principal/avance.ts';
import type { Respuestas } from '../../../cimientos/puente/comun/tabla.ts';
import { adentro } from '../../../cimientos/rutas/principal/dentro.ts';
import { lasDeOtroEquipo } from '../../copias/comun/de_esa.ts';
import { quienLleva } from '../../copias/comun/nombres.ts';
import type { CopyEntry } from '../../copias/comun/registros.ts';
import type { CopiasBajadas } from '../../copias/principal/tema.ts';
import { DE_UN_PAPEL, POR_COMPU } from '../../decisiones/comun/clases.ts';
import type { Decision, Objetos, PedidoDeDecidir } from '../../decisiones/comun/registros.ts';
import { conCandadoDelEncargado } from '../comun/candado.ts';
import { compuDelPapel } from '../comun/papeles.ts';
import type { mirar as tabla } from '../comun/puente.ts';
import type { RegistroDeCopia } from '../comun/registros.ts';
import { paraElVisor } from './panel.ts';
import { claveDeCopia, type Visitas } from './visitas.ts';

interface Piezas {
  puerta: Pick<Puerta, 'leerJson' | 'lugar'>;
  copias: CopiasBajadas;
  yo: () => WhoAmI | null;
  sigueSiendoSocio: (id: string) => boolean;
  entreCompus: () => boolean;
  /** Lo que la persona ya decidió a distancia. */
  decisiones: () => readonly Decision[];
  visitas: Visitas;
  /** En las fotos, lo que pone la escena. */
  mientrasFoto: (() => MientrasNoEstabas | null) | null;
  /** Que se sepa quién la abrió; nadie lo espera. */
  anotarApertura: (cual: { empresa: string; compu: string }) => unknown;
  /** Se la vuelve a enseñar a la página. */
  mostrar: (copia: RegistroDeCopia) => unknown;
  /** Ya no la puede ver: tampoco se queda en la pantalla. */
  quitar: (cual: Pick<Cual, 'empresa' | 'ejercicio'>) => unknown;
  estaEnfrente: () => Promise<boolean>;
  ahora?: () => number;
}

interface Cual {
  empresa: string;
  ejercicio: string;
  compu: string | null;
  /** La de otro equipo, aunque su compu ya no la lleve. */
  aparte?: string;
}

/** La nube dijo cuáles se pueden ver; si sólo falló algo, la que se ve se queda. */
const contesto = (r: Awaited<ReturnType<CopiasBajadas['bajarVistas']>>): boolean =>
  'sinNube' in r || r.sin_acceso === true || !(r.sin_red || r.error);

export function crearAbrir(piezas: Piezas) {
  const { copias, puerta, visitas, ahora = Date.now } = piezas;
  let abierta: Cual | null = null;
  /** Abrir o cerrar deja vieja a la que todavía viene en camino. */
  let vez = 0;

  /** Las de las copias que se han enseñado. */
  const carpetas = new Set<unknown>();

  /** Con su carpeta, si de verdad está entre las copias. */
  async function conCarpeta(fila: CopyEntry): Promise<(CopyEntry & { carpeta: string }) | null> {
    const carpeta = await adentro(puerta, copias.carpeta(), fila.carpeta).catch(() => null);
    if (!carpeta) return null;
    carpetas.add(carpeta);
    return { ...fila, carpeta };
  }

  const laDe = (suyas: readonly CopyEntry[], compu: string | null) =>
    suyas.find(una => una.compu === compu) ?? suyas[0];

  async function armar(cual: Cual): Promise<{ clave: string; copia: RegistroDeCopia } | null> {
    const suyas = copias.copiasDe(cual);
    // La que perdió su acceso ya no aplica nada: si otra sigue la auditoría, lo que le quedaba se lee junto a lo de ésa.
    const siguen = copias.juntas() ? suyas.filter(({ quitada }) => !quitada) : [];
    const elegida = laDe(siguen.length > 0 ? siguen : suyas, cual.compu);
    const fila = elegida && (await conCarpeta(elegida));
    if (!fila) return null;
    const demas = copias.juntas() ? suyas.filter(({ compu }) => compu !== fila.compu) : [];
    const otras = (await Promise.all(demas.map(conCarpeta))).flatMap(una =>
      una ? [{ carpeta: una.carpeta, fila: una }] : [],
    );
    const copia = await paraElVisor(fila.carpeta, fila, {
      ahora: ahora(),
      sinRed: copias.ultima()?.sin_red === true,
      viene: copias.ultima()?.viene === true,
      compus: suyas,
      otras,
      aparte: lasDeOtroEquipo(copias.todas(), fila),
      yo: conCandadoDelEncargado(piezas.yo(), fila, piezas.entreCompus()),
      decisiones: piezas.decisiones().filter(({ empresa }) => empresa === fila.empresa),
      sigueSiendoSocio: piezas.sigueSiendoSocio,
    });
    return copia && { clave: claveDeCopia(fila), copia };
  }

  const conMientras = ({ clave, copia }: { clave: string; copia: RegistroDeCopia }) => ({
    ...copia,
    mientras: piezas.mientrasFoto ? piezas.mientrasFoto() : visitas.mientras(clave, copia),
  });

  /** La que se pidió o se veía pudo ya no estar, porque la auditoría pasó a otra compu: se sigue la que se enseña. */
  function seguir(cual: Cual, { soloVer: { compu, empresa } }: RegistroDeCopia): void {
    if (abierta?.compu !== compu && !piezas.mientrasFoto) piezas.anotarApertura({ empresa, compu });
    const aparte = copias.copiasDe({ ...cual, compu })[0]?.aparte;
    abierta = { ...cual, compu, ...(aparte && { aparte }) };
  }

  async function volverAMostrar(): Promise<unknown> {
    const esta = vez;
    if (!abierta) return;
    const lista = await copias.bajarVistas(true);
    const cual = abierta;
    if (!cual || esta !== vez) return;
    const { compu, ejercicio, empresa } = cual;
    const suyas = copias.copiasDe(cual);
    if (!suyas.some(una => una.compu === compu)) {
      if (!contesto(lista)) return;
      if (suyas.length === 0) {
        abierta = null;
        return piezas.quitar({ empresa, ejercicio });
      }
    }
    const hecha = await armar(cual);
    // Sigue ahí y ahora no se dejó leer: se queda la que se ve.
    if (!hecha || esta !== vez) return;
    seguir(cual, hecha.copia);
    if (!piezas.mientrasFoto && (await piezas.estaEnfrente()))
      await visitas.revisar(hecha.clave, hecha.copia, contesto(lista));
    if (esta === vez) piezas.mostrar(conMientras(hecha));
  }

  const respuestas: Omit<Respuestas<typeof tabla>, 'copiaEnWord'> = {
    async abrirVista(d) {
      if (d?.buscar) {
        const { empresa, ejercicio = '', compu = null } = d;
        return (await armar({ empresa, ejercicio, compu }))?.copia ?? null;
      }
      const esta = ++vez;
      abierta = null;
      visitas.dejar();
      if (!d?.empresa) return null;
      if (!copias.ultima()) await copias.bajarVistas();
      if (esta !== vez) return null;
      const cual = {
        empresa: String(d.empresa),
        ejercicio: String(d.ejercicio ?? ''),
        compu: d.compu ? String(d.compu) : null,
      };
      const hecha = await armar(cual);
      if (!hecha || esta !== vez) return null;
      seguir(cual, hecha.copia);
      if (!piezas.mientrasFoto) await visitas.revisar(hecha.clave, hecha.copia, false);
      if (esta !== vez) return null;
      // La de hoy se enseña en cuanto llega.
      if (hecha.copia.soloVer.viene) void volverAMostrar().catch(() => {});
      return conMientras(hecha);
    },
    cerrarVista() {
      vez += 1;
      abierta = null;
      visitas.dejar();
      return true;
    },
    async copiaEntendida(d): Promise<true> {
      const hecha = await armar({ ...d, ejercicio: String(d.ejercicio) });
      if (hecha) await visitas.entendido(hecha.clave, hecha.copia);
      return true;
    },
  };

  /** Quién lleva ese papel con algo hecho; null si nadie. */
  async function quienLoLleva(
    suyas: readonly CopyEntry[],
    { papel, rubro }: { papel: string; rubro: unknown },
  ): Promise<string | null> {
    const conPapeles = await Promise.all(
      suyas.map(async fila => {
        const carpeta = (await conCarpeta(fila))?.carpeta;
        const avance = carpeta && (await puerta.leerJson(join(carpeta, '_control', 'avance.json')));
        const papeles = delEjercicio(avance, fila.ejercicio)?.papeles ?? [];
        return { compu: fila.compu, quien: quienLleva(fila), papeles };
      }),
    );
    return compuDelPapel(conPapeles, rubro, papel);
  }

  return {
    respuestas,
    esCopia: (trabajo: unknown): trabajo is string => carpetas.has(trabajo),
    volverAMostrar,
    /** Lo que esa copia enseña hoy a esta persona; null si ya no está en esta compu. */
    async panelDe(cual: Cual): Promise<RegistroDeCopia | null> {
      const copia = (await armar(cual))?.copia;
      return copia?.soloVer.compu === cual.compu ? copia : null;
    },
    /** La copia a la que le toca esa decisión, entre las de la auditoría que la persona vio al picar. */
    async copiaParaDecidir({
      copia,
      compu,
      objeto,
      tipo,
    }: Pick<PedidoDeDecidir, 'copia' | 'compu' | 'objeto' | 'tipo'>): Promise<CopyEntry | null> {
      const suyas = copia ? copias.copiasDe(copia) : [];
      const laDeEsa = (cual: string) => suyas.find(una => una.compu === cual) ?? null;
      if (compu && copias.juntas()) return laDeEsa(compu);
      // El P4 de una compu no es el de otra: si su copia ya no está, no es de ninguna.
      if (POR_COMPU.includes(tipo)) return laDeEsa(copia?.compu);
      const vista = laDe(suyas, copia?.compu ?? null);
      if (!vista || !copias.juntas()) return vista ?? null;
      // Lo de toda la auditoría se vio como en la primera.
      if (!DE_UN_PAPEL.includes(tipo)) return suyas[0] ?? null;
      const { papel, rubro } = (objeto ?? {}) as Partial<Objetos['aprobar']>;
      if (!papel) return vista;
      // A una compu sin acceso ya no le llega nada.
      const enOrden = [vista, ...suyas.filter(una => una !== vista && !una.quitada)];
      const suya = await quienLoLleva(enOrden, { papel, rubro }).catch(() => null);
      return suyas.find(una => una.compu === suya) ?? vista;
    },
  };
}
