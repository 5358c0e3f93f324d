// Conectar la cuenta de Claude de la persona: instalar Claude Code, entrar en la página de Anthropic y
// pasarle el código que ella pegue. Ni la contraseña ni el código se guardan o se anotan.
import type { Escritorio } from '../../../../escritorio/tipos.ts';
import {
  codigoCompleto,
  iniciarSesion,
  paginaCodigo,
  pegarCodigo,
} from '../../../asistente/sesiones/principal/programa/entrar.ts';
import type { Base } from '../../../cimientos/nucleo/principal/base.ts';
import { avisar } from '../../../cimientos/nucleo/principal/estado.ts';
import type { Respuestas } from '../../../cimientos/puente/comun/tabla.ts';
import type { CarpetaFila } from '../../../fila/turnos/principal/carpeta.ts';
import type { Fila } from '../../../fila/turnos/principal/crear.ts';
import type { CodigoPegado } from '../comun/codigo.ts';
import { claude as tabla } from '../comun/puente.ts';
import { type Instalacion, instalarClaude } from './instalar.ts';

interface Piezas extends Pick<Base, 'entorno' | 'estado' | 'linux' | 'sistema'> {
  escritorio: Pick<Escritorio, 'abrirConSuPrograma' | 'portapapeles'>;
  fila: Pick<Fila, 'conectada' | 'leerEstadoClaude' | 'escribirCompu' | 'vueltaFila'>;
  carpeta: Pick<CarpetaFila, 'anotarCuenta'>;
  olvidarLimites: () => void;
  /** Le pregunta a Claude Code cuánto lleva la cuenta de su límite. */
  preguntarLimites: () => Promise<unknown>;
  /** En Windows, lo que falta primero es Linux: contesta cómo acabó su preparación, que lo instala también. */
  prepararLinux?: (() => Promise<Instalacion>) | undefined;
  preparandoLinux?: (() => boolean) | undefined;
}

const sinBlancos = (texto: unknown) => (typeof texto === 'string' ? texto.replace(/\s+/g, '') : '');

/** Lo que se pegó o, sin nada en la caja, lo que se copió. Sólo un código entero se manda, y llega a la página. */
export async function tomarCodigo(
  texto: unknown,
  copiado: () => Promise<string>,
  mandar: (codigo: string) => boolean,
): Promise<CodigoPegado> {
  const suyo = sinBlancos(texto);
  const codigo = suyo || sinBlancos(await copiado().catch(() => ''));
  if (!codigoCompleto(codigo)) return { ok: false, razon: suyo ? 'incompleto' : 'vacio' };
  return mandar(codigo) ? { ok: true, codigo } : { ok: false, razon: 'sin-espera', codigo };
}

export function crearConexion(
  piezas: Piezas,
): Pick<
  Respuestas<typeof tabla>,
  'estado' | 'instalar' | 'entrar' | 'pegarCodigo' | 'abrirPaginaCodigo'
> {
  const { entorno, estado, escritorio, fila, linux } = piezas;
  const abrir = async (direccion: string): Promise<boolean> =>
    direccion.startsWith('https://') && escritorio.abrirConSuPrograma(direccion);

  const preguntar = () => fila.leerEstadoClaude(true);
  let instalando: Promise<Instalacion> | null = null;

  async function instalar(): Promise<Instalacion> {
    // Mientras se prepara ya puede contestar: dos instaladores a la vez se estorbarían.
    const listo = async () => !piezas.preparandoLinux?.() && (await linux.revisar());
    if (piezas.prepararLinux && linux.activo() && !(await listo())) return piezas.prepararLinux();
    const equipo = { sistema: piezas.sistema, linux };
    return instalarClaude({ equipo, entorno, estado: preguntar });
  }

  return {
    estado: preguntar,

    /** Un instalador a la vez, aunque la página se vuelva a cargar. */
    instalar() {
      instalando ??= instalar().finally(() => {
        instalando = null;
      });
      return instalando;
    },

    async entrar() {
      const deAntes = fila.conectada()?.cuenta;
      const entro = await iniciarSesion(piezas, entorno(), {
        abrir: direccion => void abrir(direccion).catch(() => {}),
        avisar: que => avisar(estado, tabla.alEntrando, que),
      });
      if (!entro) return false;
      // Los papeles que esperaban una cuenta arrancan con ésta.
      await fila.leerEstadoClaude(true);
      // De la que Claude ya no aceptaba nadie salió: su límite detendría a ésta.
      if (fila.conectada()?.cuenta !== deAntes) piezas.olvidarLimites();
      // De ésta todavía no se sabe, y se dice antes de pedir cualquier trabajo. Tarda: no se espera.
      void piezas.preguntarLimites().catch(() => {});
      await piezas.carpeta.anotarCuenta(true);
      await fila.escribirCompu();
      void fila.vueltaFila();
      return true;
    },

    pegarCodigo: texto =>
      tomarCodigo(texto, () => escritorio.portapapeles.leerTexto(), pegarCodigo),

    async abrirPaginaCodigo() {
      const pagina = paginaCodigo();
      return pagina !== null && abrir(pagina);
    },
  };
}
