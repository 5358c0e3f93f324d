// Lo que dice «Conecta tu cuenta» según lo que ya hay: Claude Code, la cuenta y la privacidad.
import {
  type ClaudeCodeStatus,
  conectada,
  lista as estaLista,
  type Privacidad,
} from '../../../asistente/sesiones/comun/cuenta_lista.ts';
import { CUENTA_DE_PRUEBA, esSuplente } from './cuenta.ts';
import { datosClientes } from './privacidad.ts';

/** Lo que la página sabe por su lado. */
export interface Momento {
  /** Salió de su cuenta para entrar con otra. */
  cambiando: boolean;
  /** Ya fue a la página de privacidad de esta cuenta, o el sistema no la pudo abrir. */
  privacidadAbierta: boolean;
  noSeAbrio: boolean;
}

export interface Renglon {
  /** Sin definir mientras no se sabe. */
  listo?: boolean;
  detalle: string;
  /** Lo que falta por hacer ahí, o null. */
  boton: string | null;
}

export interface VistaDeConexion {
  titulo: string;
  nota: string;
  claude: Renglon;
  cuenta: Renglon;
  /** Null sin cuenta conectada. */
  datos: Renglon | null;
  conectada: boolean;
  lista: boolean;
  /** Falta preparar Linux, que en Windows va antes que todo. */
  faltaLinux: boolean;
  /** Por qué «Continuar» está apagado, y lo que se lee debajo. */
  porQueNo: string;
  falta: string;
}

export const REVISANDO = 'Revisando…';
export const PREPARAR = 'Preparar';
export const INSTALAR = 'Instalar';
export const ENTRAR = 'Entrar con Anthropic';
export const REVISAR = 'Volver a revisar';
export const ABRIR_PRIVACIDAD = 'Abrir Privacidad';
export const YA_LO_APAGUE = 'Ya lo apagué';

const CON_QUE: Readonly<Record<string, string>> = {
  'claude.ai': 'cuenta de Claude',
  oauth_token: 'cuenta de Claude',
  api_key: 'clave de API',
};

const A_MANO =
  'No se pudo abrir tu navegador: entra a claude.ai › Configuración › Privacidad, apaga “Ayudar a mejorar Claude” y luego pica “Ya lo apagué”.';

function renglonDeClaude(e: ClaudeCodeStatus | null): Renglon {
  if (!e) return { detalle: 'Claude Code no alcanzó a contestar.', boton: REVISAR };
  // Un programa que ni su versión dice está a medias o dañado: el instalador lo vuelve a poner.
  if (e.instalado && !e.version && !e.conectado)
    return {
      listo: false,
      detalle: 'Está en esta compu, pero no contesta bien: instálalo otra vez.',
      boton: INSTALAR,
    };
  if (e.instalado)
    return {
      listo: true,
      detalle: esSuplente(e)
        ? 'No está en esta compu; contesta un asistente suplente, para probar Varemo.'
        : ['Instalado', e.version && `versión ${e.version.replace(/\s*\(Claude Code\)$/, '')}`]
            .filter(Boolean)
            .join(' · '),
      boton: null,
    };
  return e.linux === false
    ? {
        listo: false,
        detalle:
          'En Windows trabaja dentro de Linux, que todavía no está listo: se prepara una sola vez y tarda unos 10 minutos.',
        boton: PREPARAR,
      }
    : {
        listo: false,
        detalle: 'Falta instalarlo (lo instala la app, con el instalador oficial de Anthropic)',
        boton: INSTALAR,
      };
}

function renglonDeCuenta(e: ClaudeCodeStatus | null): Renglon {
  if (!conectada(e))
    return {
      ...(e && { listo: false }),
      detalle: e ? 'Sin conectar' : 'Se sabe en cuanto Claude Code conteste.',
      boton: e?.instalado ? ENTRAR : null,
    };
  const conQue = e.metodo ? (CON_QUE[e.metodo] ?? e.metodo) : 'cuenta';
  const detalle = esSuplente(e)
    ? `Conectada con ${CUENTA_DE_PRUEBA}`
    : `Conectada con tu ${conQue}`;
  return { listo: true, detalle, boton: null };
}

function renglonDeDatos(
  e: ClaudeCodeStatus | null,
  privacidad: Privacidad,
  { privacidadAbierta, noSeAbrio }: Momento,
): Renglon | null {
  const datos = datosClientes(e, privacidad);
  if (!datos) return null;
  if (datos.estado !== 'sin_confirmar') return { listo: true, detalle: datos.texto, boton: null };
  return {
    listo: false,
    detalle: noSeAbrio ? A_MANO : datos.texto,
    boton: privacidadAbierta ? YA_LO_APAGUE : ABRIR_PRIVACIDAD,
  };
}

function loQueFalta(e: ClaudeCodeStatus | null): string {
  if (!e) return 'Para seguir, hay que saber si ya tienes tu cuenta: vuelve a revisar.';
  if (!e.instalado)
    return e.linux === false
      ? 'Para seguir, prepara tu compu: ahí se instalan Claude Code y lo que trae las copias de las auditorías.'
      : 'Para seguir, falta instalar Claude Code.';
  if (!e.conectado)
    return 'Para seguir, entra con tu cuenta. ¿Todavía no la tienes? Pídela a quien administra el plan de Claude de tu despacho.';
  return 'Para seguir, confirma lo de los datos de tus clientes.';
}

function porQueNo(e: ClaudeCodeStatus | null, abierta: boolean): string {
  if (!conectada(e)) return 'Primero conecta tu cuenta de Claude.';
  return abierta
    ? 'Cuando lo hayas apagado, pica “Ya lo apagué”.'
    : 'Primero apaga “Ayudar a mejorar Claude”: “Abrir Privacidad” te lleva ahí.';
}

function cabeza(conectada: boolean, cambiando: boolean): { titulo: string; nota: string } {
  if (!cambiando)
    return {
      titulo: 'Conecta tu cuenta',
      nota: 'Varemo funciona con Claude Code. Cada persona entra con su propia cuenta, en la página de Anthropic; Varemo nunca ve tu contraseña.',
    };
  return conectada
    ? {
        titulo: 'Ya entraste con tu otra cuenta',
        nota: 'Lo que ya hiciste se queda como está. Varemo trabaja ahora con esta cuenta y su plan.',
      }
    : {
        titulo: 'Entra con tu otra cuenta',
        nota: 'Saliste de tu cuenta de Claude. Entra con la otra en la página de Anthropic: lo que ya hiciste se queda como está.',
      };
}

export function vistaDeConexion(
  e: ClaudeCodeStatus | null,
  privacidad: Privacidad,
  momento: Momento,
): VistaDeConexion {
  const lista = estaLista(e, privacidad);
  return {
    ...cabeza(conectada(e), momento.cambiando),
    claude: renglonDeClaude(e),
    cuenta: renglonDeCuenta(e),
    datos: renglonDeDatos(e, privacidad, momento),
    conectada: conectada(e),
    lista,
    faltaLinux: e?.instalado === false && e.linux === false,
    porQueNo: lista ? '' : porQueNo(e, momento.privacidadAbierta),
    falta: lista ? '' : loQueFalta(e),
  };
}

/** Un antivirus que revisa las conexiones cifradas es lo que casi siempre no deja entrar. */
export const siNoDejaEntrar = (antivirus: string | null): string =>
  `Si la página de Claude dice “No se pudo verificar tu navegador”, casi siempre es el antivirus${antivirus ? ` (en esta compu, ${antivirus})` : ''}, que revisa las conexiones cifradas.`;
