// Las leyes oficiales de esta compu: cuáles se quieren, cuándo se revisan y qué se cuenta de ellas. Las baja
// un programa del plugin; aquí sólo se decide cuándo corre y se guarda un resumen de lo que contestó.
import { existsSync } from 'node:fs';
import { basename, join } from 'node:path';
import type { Puerta } from '../../../cimientos/carpetas/principal/puerta.ts';
import type { Nube } from '../../../cimientos/nube/principal/nube.ts';
import { esRegistro } from '../../../cimientos/nucleo/comun/formas.ts';
import { leerJson } from '../../../cimientos/nucleo/principal/archivos.ts';
import type { Base } from '../../../cimientos/nucleo/principal/base.ts';
import { crearCuaderno } from '../../../cimientos/nucleo/principal/cuaderno.ts';
import { avisar } from '../../../cimientos/nucleo/principal/estado.ts';
import { aLoMas } from '../../../cimientos/nucleo/principal/plazo.ts';
import { ultimoJson } from '../../../cimientos/programas/principal/respuesta.ts';
import type { Respuestas } from '../../../cimientos/puente/comun/tabla.ts';
import type { AbrirArchivo } from '../../../cimientos/rutas/principal/abrir.ts';
import {
  activas,
  argumentos,
  escogidasEn,
  estadosConObligatorios,
  estadosDe,
  estadosDeLasAuditorias,
  faltaBajar,
  normalizar,
  toca,
} from '../comun/eleccion.ts';
import { ESTADOS, esEstado } from '../comun/estados.ts';
import { EXTENSIONES, SIN_NIA, SIN_NIF, tieneNia, tieneNif } from '../comun/libros.ts';
import { leyes as tabla } from '../comun/puente.ts';
import type {
  EstadosElegidos,
  Hueco,
  LawsState,
  Mia,
  RegistroDeLeyes,
} from '../comun/registros.ts';
import { resumir, trasRevisar } from '../comun/resumen.ts';
import {
  esperaInternet,
  estadoCorto,
  estadoTexto,
  ocupaTexto,
  tipoCambioTexto,
} from '../comun/textos.ts';
import { crearDelDespacho } from './despacho.ts';
import { crearMias } from './mias.ts';
import { crearVerNorma } from './ver.ts';

const SIN_NOVEDADES = 'Todavía no hay novedades.';
const TRAS_GUARDAR = 1500;
const AL_VOLVER = 3000;
/** Lo más que se espera a las altas: una puede estar en un disco que no contesta. */
const PACIENCIA = 500;

interface Piezas
  extends Pick<
    Base,
    | 'anotar'
    | 'datos'
    | 'escritorio'
    | 'estado'
    | 'foto'
    | 'linux'
    | 'programa'
    | 'registro'
    | 'sistema'
  > {
  nube: Pick<Nube, 'alCambiarLaRed' | 'alVolverLaConexion' | 'conexion' | 'configNube'>;
  puerta: Puerta;
  abrir: AbrirArchivo;
}

const esHueco = (valor: unknown): valor is Hueco =>
  esRegistro(valor) &&
  esEstado(valor.estado) &&
  (valor.motivo === 'falta' || valor.motivo === 'atrasada');

export async function leerHuecos(biblioteca: string, estados: EstadosElegidos): Promise<Hueco[]> {
  const leido = await leerJson(join(biblioteca, 'estados', 'huecos.json'));
  const huecos = esRegistro(leido) && Array.isArray(leido.huecos) ? leido.huecos : [];
  return huecos
    .filter(esHueco)
    .filter(({ estado }) => estados === 'todos' || estados.includes(estado))
    .map(({ nombre, corto, ...otros }) => ({
      ...otros,
      nombre: String(nombre ?? ''),
      corto: String(corto ?? ''),
    }));
}

export function crearLeyes(piezas: Piezas) {
  const { datos, escritorio, estado, foto, nube, programa, puerta, registro } = piezas;
  const biblioteca = join(datos, 'normas');
  const cuaderno = crearCuaderno(join(datos, 'leyes.json'), normalizar);
  const mias = crearMias(biblioteca, puerta);
  const hayBiblioteca = () => existsSync(join(biblioteca, 'INDICE.json'));
  const sinInternet = () => !foto && nube.conexion().sinInternet;
  let revisando = false;

  const leerLeyes = () => cuaderno.leer().catch(() => normalizar(null));

  const estadosObligatorios = async (): Promise<string[]> =>
    foto
      ? ['jalisco']
      : estadosDeLasAuditorias((await registro.auditoriasDeLaCompu()).map(({ alta }) => alta));

  let sabidos: string[] = [];
  /** Los últimos que se supieron, si tardan: de esto dependen la entrada a la aplicación y cada clic de la hoja. */
  async function obligatoriosPronto(): Promise<string[]> {
    const antes = sabidos;
    const llegan = estadosObligatorios().then(suyos => {
      sabidos = suyos;
      return suyos;
    });
    const aTiempo = await aLoMas(PACIENCIA, llegan);
    if (aTiempo) return aTiempo;
    void llegan.then(
      suyos => void (suyos.join() !== antes.join() && avisarLeyes()),
      () => {},
    );
    return antes;
  }

  const delDespacho = crearDelDespacho({
    ...piezas,
    mias,
    hayNube: async () => (await nube.configNube()) !== null,
    alCambiar: avisarLeyes,
  });

  /** Los últimos que se leyeron: que ahora no contesten no es que el despacho no los tenga. */
  let libros: Mia[] | null = null;

  async function datosLeyes(): Promise<LawsState> {
    const [leido, obligatorios, leidos] = await Promise.all([
      leerLeyes(),
      obligatoriosPronto(),
      mias.leer().catch(() => null),
    ]);
    libros = leidos ?? libros;
    const suyo: RegistroDeLeyes = foto
      ? {
          ...leido,
          resumen: {
            ...leido.resumen,
            tipo_de_cambio: { tc: '18.4512', publicado: '2026-10-23', desde: '2025-01-01' },
          },
        }
      : leido;
    const momento = {
      ahora: new Date(),
      revisando,
      sinInternet: sinInternet(),
      porBajar: faltaBajar(leido, obligatorios),
    };
    return {
      ...leido,
      obligatorios,
      revisando,
      mias: libros ?? [],
      catalogo: ESTADOS,
      texto: estadoTexto(leido, momento),
      corto: estadoCorto(leido, momento),
      esperaInternet: esperaInternet(leido, momento),
      ocupa: ocupaTexto(leido),
      tipoCambio: tipoCambioTexto(suyo),
      sinNif: !libros || tieneNif(libros) ? null : SIN_NIF,
      sinNia: !libros || tieneNia(libros) ? null : SIN_NIA,
      ...delDespacho.sinDespacho(libros?.length ?? 0),
      huecos: activas(leido)
        ? await leerHuecos(biblioteca, estadosConObligatorios(leido, obligatorios))
        : [],
    };
  }

  async function avisarLeyes(): Promise<void> {
    if (estado.ventana) avisar(estado, tabla.alLeyes, await datosLeyes());
  }

  /** Revisa si hay algo nuevo, si ya toca. Llamarla de más no cuesta nada. */
  async function revisarLeyes(): Promise<void> {
    if (foto || revisando) return;
    const [antes, obligatorios] = await Promise.all([leerLeyes(), estadosObligatorios()]);
    if (revisando) return;
    // Aunque no toque se dice otra vez: la de «hoy 5:00 p. m.» ya puede ser de ayer.
    if (!toca(antes, Date.now(), hayBiblioteca(), obligatorios) || sinInternet())
      return avisarLeyes();
    revisando = true;
    try {
      await avisarLeyes();
      const args = argumentos(antes, biblioteca, hayBiblioteca(), obligatorios);
      const { salida } = await programa('normas.py', [...args, '--con-la-app']);
      const ahora = new Date();
      const resumen = resumir(ultimoJson(salida), ahora);
      if (resumen.error) piezas.anotar(`leyes: ${resumen.error}`);
      await cuaderno.cambiar(registrado =>
        trasRevisar(registrado, resumen, ahora, escogidasEn(antes, obligatorios)),
      );
    } finally {
      revisando = false;
      await avisarLeyes();
    }
    // Lo que se escogió mientras corría sigue enseguida.
    const ahora = await leerLeyes();
    if (escogidasEn(ahora, []) !== escogidasEn(antes, [])) await revisarLeyes();
  }

  /** Lo que cambió en la última revisión, como se lee. */
  async function textoNovedades(): Promise<string | null> {
    const archivo = (await leerLeyes()).resumen?.archivo;
    return archivo ? await puerta.leer(archivo).catch(() => null) : null;
  }

  const abrirDireccion = escritorio.abrirConSuPrograma;
  const verNorma = crearVerNorma({ biblioteca, mias, abrir: piezas.abrir, abrirDireccion });

  if (!foto) {
    nube.alCambiarLaRed(avisarLeyes);
    nube.alVolverLaConexion(revisarLeyes, AL_VOLVER);
  }

  const respuestas: Respuestas<typeof tabla> = {
    leyes: datosLeyes,
    async guardarLeyes(cambio) {
      const { eleccion, ...otros } = esRegistro(cambio) ? cambio : {};
      await cuaderno.cambiar(antes => ({
        ...antes,
        ...((eleccion === 'fiscal' || eleccion === 'completo') && { eleccion }),
        ...('estados' in otros && { estados: estadosDe(otros.estados ?? null) }),
      }));
      setTimeout(() => void revisarLeyes().catch(() => {}), TRAS_GUARDAR).unref();
      return datosLeyes();
    },
    async abrirNovedades() {
      const texto = await textoNovedades();
      return texto === null ? { error: SIN_NOVEDADES } : { texto };
    },
    async abrirLiga(url) {
      if (typeof url !== 'string' || !/^https:\/\/\S+$/.test(url)) return false;
      const texto = await textoNovedades();
      return texto?.includes(`](${url})`) === true && abrirDireccion(url);
    },
    async subirNormas() {
      if (foto || !estado.ventana) return { datos: await datosLeyes(), errores: [] };
      const elegidos = await escritorio.elegirArchivos({
        titulo: 'Sube tus normas',
        boton: 'Subir',
        varios: true,
        tipos: { nombre: 'Normas', extensiones: EXTENSIONES.map(una => una.slice(1)) },
      });
      const errores: string[] = [];
      for (const ruta of elegidos) {
        const dicho = await mias
          .agregar(ruta, new Date())
          .catch(() => ({ error: `No se pudo guardar “${basename(ruta)}”.` }));
        if ('error' in dicho) errores.push(dicho.error);
      }
      if (elegidos.length > 0) void delDespacho.compartirMisNormas(true);
      return { datos: await datosLeyes(), errores };
    },
    async quitarNorma(id) {
      await mias.quitar(String(id));
      return datosLeyes();
    },
    verNorma,
  };

  return {
    respuestas,
    revisarLeyes,
    textoNovedades,
    compartirMisNormas: () => delDespacho.compartirMisNormas(),
    cambiaDeLugar: () => delDespacho.cambiaDeLugar(),
    trabajo: () => ({ leyes: revisando }),
    hayLeyes: async () => activas(await leerLeyes()),
    async librosQueFaltan() {
      const libros = await mias.leer();
      return { nia: !tieneNia(libros), nif: !tieneNif(libros) };
    },
  };
}
