// La nube del despacho para el resto de la aplicación: su configuración, quién es la persona, las
// reglas, la conexión y lo que espera para mandarse.
import { join } from 'node:path';
import type { Linux } from '../../linux/principal/tipos.ts';
import type { Anotar } from '../../nucleo/principal/aparte.ts';
import { escribirEntero } from '../../nucleo/principal/archivos.ts';
import type { Sistema } from '../../nucleo/principal/sistema.ts';
import type { CorrerPrograma } from '../../programas/principal/tipos.ts';
import type { Respuestas } from '../../puente/comun/tabla.ts';
import type { nube as tabla } from '../comun/puente.ts';
import type { AccountView, CloudConfig, CuentaLeida, NetworkNotice } from '../comun/registros.ts';
import type { RegistroDeActualizacion } from './actualizacion.ts';
import { leerConfig, NUBE } from './config.ts';
import { crearMandarEscrito, type MandarEscrito } from './escrito.ts';
import { type AlSalirDiagnostico, crearMandar, type DevolverComentario } from './mandar.ts';
import { crearFilaDeSalida, type Fila } from './por_mandar.ts';
import { crearQuien, type Quien, socioQueFirma } from './quien.ts';
import { crearRed, type Red } from './red.ts';
import { crearReglas, type Reglas } from './reglas.ts';
import { crearSocios, type Socios } from './socios.ts';

interface Piezas {
  sistema: Pick<Sistema, 'datos' | 'entorno'>;
  casaVaremo: () => string;
  /** Ya se sabe cuál es esa carpeta; en Windows, Linux tarda en decirlo. */
  casaConocida?: () => boolean;
  linux?: Pick<Linux, 'activo' | 'aLinux' | 'escribirPrivado'>;
  programa: CorrerPrograma;
  actualizacion: RegistroDeActualizacion;
  anotar: Anotar;
  notificar: (aviso: { titulo: string; texto: string }) => unknown;
  /** Le manda el aviso de la conexión a la página (`red:estado`), si hay ventana. */
  decir: (aviso: NetworkNotice | null) => void;
  /** Entró o salió un socio del despacho, o se llama distinto. */
  alCambiarSocios: () => void;
  /** La carpeta de trabajo de la auditoría abierta. */
  abierta: () => string | null;
  /** Las carpetas de trabajo de las auditorías de esta compu cuya alta se puede leer. */
  trabajos: () => readonly string[] | Promise<readonly string[]>;
  /** El día en que una persona cerró el de cada ejercicio. */
  legajosCerrados: (trabajo: string) => Promise<Readonly<Record<string, string>>>;
  /** Cuántas decisiones a distancia de este socio faltan de mandarse. */
  decisionesPorMandar: (() => number) | null;
}

const SIN_LINUX =
  'Linux todavía no contesta, y ahí está el acceso de esta compu. Se vuelve a revisar en un momento.';

const SIN_LEER =
  'Ahora no se deja leer el acceso de esta compu a tu despacho. Vuelve a intentarlo en un momento; si sigue así, escríbenos: el correo está en “Ayuda”, en “Tu cuenta”.';

/** Le agrega a la hoja «Tu cuenta» lo de un tema. */
export type CompletarCuenta = (vista: AccountView, r: CuentaLeida) => unknown;

export interface Nube extends Quien, Socios, Reglas, Red, Fila {
  archivoNube(): string;
  /** La configuración de esta compu, leída en el momento; null es que trabaja sin nube. */
  configNube(): Promise<CloudConfig | null>;
  /** Lo mismo, como se supo la última vez: contesta al instante. */
  delDespacho(): boolean;
  /** Deja otra configuración en su lugar, entera y sólo para la cuenta de la persona. */
  escribirConfig(texto: string): Promise<void>;
  /** A qué nube se le habla sin configuración. */
  urlNube(): string;
  /** La hoja «Tu cuenta» de una cuenta leída, con lo que le agrega cada tema. */
  vistaDeLaCuenta(r: CuentaLeida): Promise<AccountView>;
  /** Null también si quien la firmaba ya no es socio. */
  socioQueFirma: typeof socioQueFirma;
  completarCuenta(f: CompletarCuenta): void;
  alSalirDiagnostico(f: AlSalirDiagnostico): void;
  devolverComentarios(f: DevolverComentario): void;
  /** Con qué nombres se revisa otra vez un comentario al salir: pudo escribirse sin internet, sin saber los de otras compus. */
  revisarComentariosCon(f: () => Promise<readonly string[]>): void;
  mandarEscrito: MandarEscrito;
  readonly respuestas: Respuestas<typeof tabla>;
}

/** Lo que siempre dice la hoja de la cuenta. */
function vistaDe(r: CuentaLeida): AccountView {
  if (r.sinNube) return { sinNube: true, resumen: 'Sin despacho conectado' };
  if (r.sinAcceso)
    return {
      sinAcceso: true,
      resumen: 'Sin acceso',
      error: r.error!,
      ...(r.vuelve && { vuelve: r.vuelve }),
    };
  if (r.error) return { resumen: 'No se pudo revisar', error: r.error };
  const { despacho, titular, administra = titular !== false, ve_vistas } = r.datos!;
  return {
    ...(despacho && { despacho, resumen: despacho }),
    administra: administra === true,
    veVistas: ve_vistas === true,
  };
}

export function crearNube(piezas: Piezas): Nube {
  const { sistema, actualizacion, anotar } = piezas;
  const { datos, entorno } = sistema;
  const completan: CompletarCuenta[] = [];
  const deDiagnosticos: AlSalirDiagnostico[] = [];
  let devolver: DevolverComentario = async () => {
    throw new Error('nadie lo guarda');
  };
  let nombres = async (): Promise<readonly string[]> => {
    throw new Error('nadie sabe cómo se llaman los clientes');
  };

  const archivoNube = () => entorno.VAREMO_NUBE || join(piezas.casaVaremo(), 'nube.json');
  /** La última vez no se dejó leer: no es que aquí ya no haya despacho. */
  let ilegible = false;
  async function configNube(): Promise<CloudConfig | null> {
    let noSeDejo = false;
    const config = await leerConfig(archivoNube(), () => {
      noSeDejo = true;
    });
    ilegible = noSeDejo;
    if (config && actualizacion.leer().con_nube !== true) actualizacion.guardar({ con_nube: true });
    return config;
  }
  const escribirConfig = (texto: string): Promise<void> =>
    piezas.linux?.activo()
      ? piezas.linux.escribirPrivado(piezas.linux.aLinux(archivoNube()), texto)
      : escribirEntero(archivoNube(), texto, { modo: 0o600 });
  /** Esta compu sí tiene su nube, pero todavía no se puede leer cuál es. */
  const delDespacho = () => actualizacion.leer().con_nube === true;
  const faltaLinux = () => !(piezas.casaConocida?.() ?? true) && delDespacho();
  const urlNube = () => entorno.VAREMO_NUBE_URL || NUBE;

  const sinLeerla = () => {
    if (faltaLinux()) return SIN_LINUX;
    return ilegible && delDespacho() ? SIN_LEER : null;
  };
  const quien = crearQuien({ datos, configNube, sinLeerla });
  const socios = crearSocios(configNube, piezas.alCambiarSocios);
  quien.alLeerCuenta(({ datos }) => datos && socios.socios());
  const reglas = crearReglas(piezas);
  // También las que se leen sin que nadie abra «Tu cuenta»: una compu se queda abierta días, y trabaja de noche.
  quien.alLeerCuenta(reglas.anotarReglas);

  const fila = crearFilaDeSalida({
    datos,
    hayInternet: () => !red.conexion().sinInternet,
    alCambiar: () => red.avisarRed(),
    ...crearMandar({
      ...piezas,
      config: async () => (await configNube()) ?? { url: urlNube() },
      alSalirDiagnostico: async (entrada, envio) => {
        for (const f of deDiagnosticos) await f(entrada, envio);
      },
      devolver: (entrada, envio) => devolver(entrada, envio),
      nombres: () => nombres(),
    }),
  });

  // Otra dirección para saber si hay internet sirve a una compu de desarrollo que no lo tiene.
  const probar = entorno.VAREMO_INTERNET_URL;
  const red: Red = crearRed({
    configNube,
    anotar,
    decir: piezas.decir,
    // Lo que se quedó por una falla suelta no tiene un regreso que esperar.
    alContestar: () => {
      if (fila.leerPorMandar().length > 0) void fila.mandarPendientes();
    },
    porSalir: () => ({
      porMandar: fila.leerPorMandar().length,
      decisiones: delDespacho() ? (piezas.decisionesPorMandar?.() ?? 0) : null,
    }),
    ...(probar && { anthropic: probar, sistema: () => true }),
  });
  red.alVolverLaConexion(fila.mandarPendientes);
  red.alVolverLaConexion(quien.olvidarYo, 3_000);

  async function verCuenta(): Promise<AccountView> {
    const r = await quien.leerCuenta();
    const vista = await vistaDeLaCuenta(r);
    quien.recordarVeCopias(vista, r);
    return vista;
  }

  async function vistaDeLaCuenta(r: CuentaLeida): Promise<AccountView> {
    const vista = vistaDe(r);
    if (!vista.error) vista.calidadEspera = r.datos?.calidad_espera ?? null;
    for (const completar of completan) await completar(vista, r);
    return vista;
  }

  return {
    ...quien,
    ...socios,
    ...reglas,
    ...red,
    ...fila,
    archivoNube,
    configNube,
    delDespacho,
    escribirConfig,
    urlNube,
    vistaDeLaCuenta,
    socioQueFirma(alta, ejercicio) {
      const suyo = socioQueFirma(alta, ejercicio);
      if (!suyo || !socios.sigueSiendoSocio(suyo.persona_id)) return null;
      // En el alta quedó el nombre de cuando se puso.
      const deHoy = socios.sociosDeHoy()?.find(({ id }) => id === suyo.persona_id);
      return { ...suyo, nombre: deHoy?.nombre || suyo.nombre };
    },
    guardarReglas(politicas) {
      // Una cuenta que venga en camino trae las reglas de antes.
      quien.olvidarYo();
      return reglas.guardarReglas(politicas);
    },
    completarCuenta: f => void completan.push(f),
    alSalirDiagnostico: f => void deDiagnosticos.push(f),
    devolverComentarios(f) {
      devolver = f;
    },
    revisarComentariosCon(f) {
      nombres = f;
    },
    mandarEscrito: crearMandarEscrito({ ...piezas, nombres: () => nombres() }),
    respuestas: { cuenta: verCuenta, red: red.vistaRed, revisarRed: red.revisarRed },
  };
}
