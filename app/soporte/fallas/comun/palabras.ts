// Cada falla en palabras: para quien hace Varemo (lo técnico) y para la persona (su tarjeta).
import type { Envio } from '../../../cimientos/nube/comun/envio.ts';
import { cuandoEnLetra } from '../../../cimientos/texto/comun/cuando.ts';
import { type Canal, DE_LA_FIRMA, NO_ABRE, SIN_LUGAR } from '../../actualizar/comun/registros.ts';
import type { DeLaFalla, Origen } from '../../diagnostico/comun/registros.ts';
import { DIAS_SIN_INSTALAR } from './actualizacion.ts';
import type {
  AppFailure,
  LoQuePaso,
  Paso,
  PorQueSeInstala,
  TipoDeFalla,
  UpdateFailure,
} from './registros.ts';

const PASO: Readonly<Record<Paso, string>> = {
  buscar: 'al buscarla',
  bajar: 'al bajarla',
  instalar: 'al instalarla',
};
const POR: Readonly<Record<PorQueSeInstala, string>> = {
  // Sin comillas: lo que va entre ellas no sale de la compu.
  ahora: 'con el botón Actualizar ahora',
  al_terminar: 'al terminar lo que corría',
  noche: 'de madrugada',
  al_salir: 'al cerrar Varemo',
};

export const LINEA_CHAT =
  'Encontré una falla de Varemo y ya la mandé para que la corrijan (sólo lo técnico, sin datos de tus clientes).';
export const LINEA_CHAT_ESPERA =
  'Encontré una falla de Varemo: se manda sola en cuanto se pueda, para que la corrijan (sólo lo técnico, sin datos de tus clientes).';

/** Un rato, en palabras. */
export function minutos(ms: number): string {
  const total = Math.max(0, Math.round(ms / 60_000));
  if (total < 60) return `${total} min`;
  const horas = Math.floor(total / 60);
  return horas < 48 ? `${horas} h ${total % 60} min` : `${Math.floor(horas / 24)} días`;
}

export interface ContenidoDeFalla extends DeLaFalla {
  origen: Origen;
  falla: string;
}

function deActualizacion(f: UpdateFailure, canal: Canal): ContenidoDeFalla {
  const { tipo, de, a, paso, por, codigo, mensaje, dias = DIAS_SIN_INSTALAR } = f;
  const cual = a ? `la versión ${a}` : 'la versión nueva';
  const frases = {
    no_se_instalo: `No se instaló ${cual}: al abrir Varemo otra vez, seguía en la ${de}.`,
    sin_instalar: `${cual[0]!.toUpperCase()}${cual.slice(1)} lleva ${dias} días bajada y no se ha instalado.`,
    error: `El actualizador falló ${PASO[paso]} ${cual} (${codigo}).`,
  };
  return {
    origen: 'actualizacion',
    falla: frases[tipo],
    datos: {
      de,
      a,
      paso: PASO[paso],
      por: por && POR[por],
      codigo: codigo ?? 'sin código',
      mensaje,
      canal: canal === 'pruebas' ? 'el de pruebas' : 'el de todos',
    },
  };
}

/** Los de Windows, como se escriben ahí: en decimal parecen una cuenta, y al limpiar el diagnóstico se quitan. */
const deSalida = (codigo: number | null) =>
  codigo !== null && Math.abs(codigo) > 0xffff ? `0x${(codigo >>> 0).toString(16)}` : codigo;

/** Lo que sale de esta compu: nunca las palabras del asistente. */
export function diagnosticoDe(f: AppFailure, canal: Canal = 'estable'): ContenidoDeFalla {
  switch (f.tipo) {
    case 'cierre':
      return {
        origen: 'cierre',
        falla: 'Varemo se cerró de golpe la vez pasada: no salió como cuando alguien lo cierra.',
        datos: {
          motivo: f.error
            ? `antes de cerrarse tuvo un error: ${f.error.slice(0, 200)}`
            : 'se cerró sin terminar bien',
          abierta: minutos(f.abierta),
          // Se lee otro día, y quizá en otro lugar: con su año y nunca “hoy”.
          ultima: cuandoEnLetra(f.ultima, 0),
        },
      };
    case 'parte':
      return {
        origen: 'parte',
        falla: `Una parte de Varemo (${f.parte}) ${f.motivo} y se volvió a abrir.`,
        datos: { parte: f.parte, motivo: f.motivo, salida: deSalida(f.salida) },
      };
    case 'papel':
      return {
        origen: 'papel',
        falla: `Un papel no pudo terminar: ${f.motivo}.`,
        datos: {
          rubro: f.rubro,
          papel: f.instructivo ?? f.papel,
          motivo: f.motivo,
          ia: f.ia,
          salida: deSalida(f.salida),
        },
        corrida: f.renglones,
      };
    case 'asistente':
      return {
        origen: 'asistente',
        falla: f.programa
          ? `El asistente encontró una falla de Varemo en ${f.programa}.`
          : 'El asistente encontró una falla de Varemo.',
        datos: { parte: f.programa },
        corrida: f.renglones,
      };
    default:
      return deActualizacion(f, canal);
  }
}

export function loQuePaso(f: AppFailure): LoQuePaso {
  switch (f.tipo) {
    case 'cierre':
      return {
        titulo: 'Varemo se cerró de golpe',
        sub: 'Varemo se cerró de golpe',
        texto:
          'La vez pasada Varemo se cerró sin terminar bien. Lo que ya estaba guardado sigue en tu carpeta de trabajo y los papeles que corrían siguieron aparte.',
      };
    case 'parte':
      return {
        titulo: 'La ventana de Varemo se volvió a abrir',
        sub: 'Una parte de Varemo se cerró',
        texto: 'Se cerró sola y Varemo la abrió otra vez; lo que corría siguió igual.',
      };
    case 'papel': {
      const quedo = `${f.sigue ? 'sigue como estaba' : 'regresó a pendiente'}: lo puedes volver a pedir.`;
      return {
        titulo: 'Un papel no pudo terminar',
        sub: 'Un papel no pudo terminar',
        texto: `“${f.papel || 'Un papel'}”${f.auditoria ? `, de ${f.auditoria},` : ''} se detuvo con un error y ${f.otraVez ? 'ya se volvió a pedir.' : quedo}`,
      };
    }
    case 'asistente':
      return {
        titulo: 'Una falla que encontró el asistente',
        sub: 'Una falla de Varemo',
        texto: 'El asistente encontró algo de Varemo que no funcionó.',
      };
    case 'sin_instalar':
      return {
        titulo: `Varemo ${f.a} sigue sin instalarse`,
        texto: `Se bajó hace ${f.dias ?? DIAS_SIN_INSTALAR} días: se instala al cerrar Varemo y abrirlo otra vez, o de noche con la compu prendida.`,
      };
    default: {
      if (f.tipo === 'error' && f.codigo === NO_ABRE)
        return {
          titulo: `Varemo ${f.a ?? 'nuevo'} no abre en esta compu`,
          texto: `Tu compu sigue con la ${f.de}, que funciona igual, y espera a la versión que sigue.`,
        };
      const malFirmada = f.tipo === 'error' && DE_LA_FIRMA.test(`${f.codigo} ${f.mensaje}`);
      const cuando = f.tipo === 'error' ? 'sola en una hora' : 'la próxima vez que cierres Varemo';
      const sigue = malFirmada ? 'Bájala de su página.' : `Lo intenta otra vez ${cuando}.`;
      const llego = f.tipo === 'no_se_instalo' || f.paso === 'instalar';
      const porque = f.codigo === SIN_LUGAR ? 'Al disco de esta compu le falta espacio. ' : '';
      return {
        titulo: `No se ${llego ? 'instaló' : 'pudo bajar'} Varemo ${f.a ?? 'nuevo'}`,
        texto: `${porque}Tu compu sigue con la ${f.de}, que funciona igual. ${sigue}`,
      };
    }
  }
}

const NO_SALIO = 'El diagnóstico no se pudo mandar: queda anotado en esta compu.';

/** En qué quedó su diagnóstico: con esto acaba cada tarjeta. */
export function enQueQuedo(tipo: TipoDeFalla, envio: Envio): string {
  const { estado } = envio;
  if (estado === 'rechazado' || estado === 'sin_saber') return NO_SALIO;
  const espera = estado === 'esperando';
  const cuando = espera && (envio.porque === 'nube' ? 'se pueda' : 'vuelva el internet');
  switch (tipo) {
    case 'asistente':
      return cuando
        ? `Lo técnico (qué programa y qué dijo), sin datos de tus clientes, se manda solo en cuanto ${cuando}.`
        : 'Se mandó a Varemo sólo lo técnico (qué programa y qué dijo), sin datos de tus clientes.';
    case 'no_se_instalo':
    case 'sin_instalar':
    case 'error':
      if (cuando)
        return `Un diagnóstico para revisarlo, sin datos de tus clientes, se manda solo en cuanto ${cuando}.`;
      break;
    default:
      if (cuando)
        return `El diagnóstico, sin datos de tus clientes, se manda solo en cuanto ${cuando}.`;
  }
  return 'Se mandó a Varemo un diagnóstico para revisarlo, sin datos de tus clientes.';
}
