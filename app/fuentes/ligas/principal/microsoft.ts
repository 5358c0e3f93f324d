// La aplicación de Microsoft del despacho y el permiso de esta compu. A Microsoft sólo le habla el programa
// del plugin; aquí se lee si ya hay permiso, nunca lo que dice.
import { join } from 'node:path';
import { esRegistro } from '../../../cimientos/nucleo/comun/formas.ts';
import type { Alta } from '../../../cimientos/nucleo/comun/registros.ts';
import { leerJson } from '../../../cimientos/nucleo/principal/archivos.ts';
import { avisar, type Estado } from '../../../cimientos/nucleo/principal/estado.ts';
import type { Registro } from '../../../cimientos/nucleo/principal/registro.ts';
import type { Sistema } from '../../../cimientos/nucleo/principal/sistema.ts';
import { porQueNo, ultimoJson } from '../../../cimientos/programas/principal/respuesta.ts';
import type { CorrerPrograma } from '../../../cimientos/programas/principal/tipos.ts';
import type { Respuestas } from '../../../cimientos/puente/comun/tabla.ts';
import { ligas as tabla } from '../comun/puente.ts';
import type { CodigoDeMicrosoft, EstadoMicrosoft } from '../comun/registros.ts';

interface Piezas {
  estado: Estado;
  sistema: Pick<Sistema, 'entorno'>;
  casaVaremo: () => string;
  registro: Pick<Registro, 'leerAlta'>;
  programa: CorrerPrograma;
  conocida: (trabajo: unknown) => trabajo is string;
  abrirConSuPrograma: (direccion: string) => Promise<boolean>;
  /** Así salen sus dos datos a las demás compus del despacho, y así llegan de ellas. */
  anunciarAuditorias: () => Promise<unknown>;
  /** La persona la está viendo, o cambió algo: las ligas se revisan otra vez. */
  alVer: (() => void) | null;
}

interface Conexion {
  /** La aplicación a la que se entra. */
  par: string;
  codigo?: CodigoDeMicrosoft;
  /** Cuándo llegó. */
  desde: number;
}

const GUID = /^[0-9a-f]{8}-(?:[0-9a-f]{4}-){3}[0-9a-f]{12}$/i;
const SIN_DATOS = 'Escribe los dos: el de la aplicación y el del directorio.';
const NO_SON =
  'Eso no parece lo que da Microsoft: copia “Application (client) ID” y “Directory (tenant) ID” tal cual, de su página “Overview”.';
const SIN_APLICACION = 'Primero guarda la aplicación de Microsoft del despacho.';
const PIDIENDO = 'Ya lo está pidiendo: espera unos segundos.';
const SIN_CODIGO =
  'No se pudo pedir el código: revisa tu internet y que los dos datos de la aplicación sean los de tu despacho.';
const NO_CONECTO =
  'No se conectó: el código venció o no se entró con la cuenta del despacho. Pídelo otra vez.';

/** Los dos datos como los toma el programa, o por qué no son. */
export function validar(
  aplicacion: unknown,
  directorio: unknown,
): { par: string } | { error: string } {
  const datos = [aplicacion, directorio].map(dato =>
    String(dato ?? '')
      .trim()
      .toLowerCase(),
  );
  if (datos.some(dato => !dato)) return { error: SIN_DATOS };
  return datos.every(dato => GUID.test(dato)) ? { par: datos.join(':') } : { error: NO_SON };
}

/** Sólo las páginas donde Microsoft pide el código, sin nada después. */
export const paginaValida = (pagina: unknown): boolean =>
  typeof pagina === 'string' &&
  /^https:\/\/(?:(?:www\.)?microsoft\.com|login\.microsoftonline\.com|login\.microsoft\.com)\/[\w/.-]+$/.test(
    pagina,
  );

function parDe(valor: unknown): string | null {
  if (!esRegistro(valor)) return null;
  const revisado = validar(valor.aplicacion, valor.directorio);
  return 'par' in revisado ? revisado.par : null;
}

const tiene = (valor: unknown) => esRegistro(valor) && Object.keys(valor).length > 0;

export function crearMicrosoft(piezas: Piezas) {
  const { estado, sistema, programa } = piezas;
  const carpeta = () => sistema.entorno.VAREMO_MICROSOFT || join(piezas.casaVaremo(), 'microsoft');

  async function conPermiso(par: string): Promise<boolean> {
    const [aplicacion, directorio] = par.split(':');
    const permiso = await leerJson(join(carpeta(), `${directorio}_${aplicacion}.bin`));
    return esRegistro(permiso) && tiene(permiso.Account) && tiene(permiso.RefreshToken);
  }

  /** La del alta de la auditoría abierta manda sobre la que se guardó en la compu. */
  async function leer(): Promise<EstadoMicrosoft> {
    const alta: Alta | null = estado.carpeta
      ? await piezas.registro.leerAlta(estado.carpeta)
      : null;
    const delAlta = esRegistro(alta?.despacho) ? parDe(alta.despacho.microsoft) : null;
    const par = delAlta ?? parDe(await leerJson(join(carpeta(), 'aplicacion.json')));
    if (!par) return { aplicacion: null, directorio: null, conectado: false };
    const [aplicacion = null, directorio = null] = par.split(':');
    return { aplicacion, directorio, conectado: await conPermiso(par) };
  }

  /** La conexión que espera a la persona; su código llega un poco después. */
  let conectando: Conexion | null = null;

  /** El código que todavía sirve, con los minutos que le quedan. */
  function codigoQueEspera(): CodigoDeMicrosoft | undefined {
    if (!conectando?.codigo) return undefined;
    const { codigo, desde } = conectando;
    const pasaron = Math.floor((Date.now() - desde) / 60_000);
    return { ...codigo, minutos: Math.max(1, codigo.minutos - pasaron) };
  }

  function leerCodigo(renglon: string): CodigoDeMicrosoft | null {
    const dicho = ultimoJson(renglon);
    if (!esRegistro(dicho) || !dicho.codigo || !paginaValida(dicho.pagina)) return null;
    const minutos = Number(dicho.minutos) || 15;
    return { codigo: String(dicho.codigo), pagina: String(dicho.pagina), minutos };
  }

  function pedirCodigo(par: string): Promise<CodigoDeMicrosoft | { error: string }> {
    const esta: Conexion = { par, desde: 0 };
    conectando = esta;
    return new Promise(contestar => {
      const alRenglon = (renglon: string) => {
        const codigo = esta.codigo ? null : leerCodigo(renglon);
        if (!codigo) return;
        Object.assign(esta, { codigo, desde: Date.now() });
        contestar(codigo);
      };
      void programa('mapa_ligas.py', ['conectar', '--aplicacion', par], { alRenglon }).then(
        async ({ codigo, salida }) => {
          const vale = conectando === esta;
          if (vale) conectando = null;
          if (!esta.codigo) return contestar({ error: SIN_CODIGO });
          // El permiso de la aplicación con que se empezó, aunque ya se vea otra auditoría.
          const ok = codigo === 0 && (await conPermiso(par));
          piezas.alVer?.();
          // Se cambió la aplicación: ésta ya no conecta nada.
          if (!vale) return;
          if (ok) avisar(estado, tabla.alOnedrive, { ok: true });
          else avisar(estado, tabla.alOnedrive, { error: porQueNo(salida, NO_CONECTO) });
        },
      );
    });
  }

  /** A quien le acaban de decir que ya está no le falta hasta que su compu se vuelva a anunciar, horas después. */
  async function traerla(antes: EstadoMicrosoft): Promise<void> {
    await piezas.anunciarAuditorias();
    const { aplicacion, directorio } = await leer();
    if (aplicacion === antes.aplicacion && directorio === antes.directorio) return;
    piezas.alVer?.();
    avisar(estado, tabla.alLlegarAplicacion);
  }

  const respuestas: Omit<Respuestas<typeof tabla>, 'ligasEntendido'> = {
    async onedrive() {
      piezas.alVer?.();
      const codigo = codigoQueEspera();
      const sabido = await leer();
      if (!sabido.conectado && !conectando) void traerla(sabido).catch(() => {});
      return { ...sabido, ...(codigo && { codigo }) };
    },
    async onedriveGuardar({ aplicacion, directorio }, trabajo) {
      const revisado = validar(aplicacion, directorio);
      if ('error' in revisado) return revisado;
      const enElAlta = piezas.conocida(trabajo) ? ['--trabajo', trabajo] : [];
      const args = ['guardar', '--aplicacion', revisado.par, ...enElAlta];
      const { codigo, salida } = await programa('mapa_ligas.py', args, { limite: 30_000 });
      if (codigo !== 0)
        return {
          error: porQueNo(salida, 'No se pudo guardar; intenta otra vez.'),
        };
      // El código que esperaba es de la aplicación de antes.
      if (conectando?.par !== revisado.par) conectando = null;
      // El aviso que ya iba en camino se fue sin ella.
      const anunciar = () => piezas.anunciarAuditorias().catch(() => {});
      void anunciar().then(anunciar);
      return { ok: true };
    },
    async onedriveConectar() {
      if (conectando) return codigoQueEspera() ?? { error: PIDIENDO };
      const { aplicacion, directorio } = await leer();
      if (!aplicacion || !directorio) return { error: SIN_APLICACION };
      return conectando ? { error: PIDIENDO } : pedirCodigo(`${aplicacion}:${directorio}`);
    },
    onedrivePagina: async pagina =>
      paginaValida(pagina) && (await piezas.abrirConSuPrograma(pagina)),
  };
  return { estadoMicrosoft: leer, traerla, respuestas };
}
