// Lo que contesta este tema mientras la aplicación se fotografía: nada sale de la ventana.

import type { ClaudeCodeStatus } from '../../../asistente/sesiones/comun/cuenta_lista.ts';
import { type LoQueTrabaja, quienTrabaja } from '../../../cimientos/nucleo/comun/trabaja.ts';
import { avisar, type Estado } from '../../../cimientos/nucleo/principal/estado.ts';
import type { Respuestas } from '../../../cimientos/puente/comun/tabla.ts';
import { vecesDe } from '../../../fila/turnos/comun/plan/planes.ts';
import { foto as deLaFila } from '../../../fila/turnos/principal/ejemplo.ts';
import { type ClaudeAccountView, decidir, vista } from '../comun/cuenta.ts';
import { confirmar } from '../comun/privacidad.ts';
import { type claudeCode, claude as tabla } from '../comun/puente.ts';
import { RANGO_EJEMPLO } from '../comun/version/ejemplo.ts';
import { revisar } from '../comun/version/rango.ts';
import { type ClaudeCodeCard, type ComoEsta, tarjeta } from '../comun/version/tarjeta.ts';
import { tomarCodigo } from './conexion.ts';

/** La cuenta inventada de cada plan; `sin_cuenta` es Claude Code sin ninguna. */
const cuentaDeEjemplo = (familia: string): ClaudeCodeStatus => {
  const conectado = familia !== 'sin_cuenta';
  return {
    instalado: true,
    version: '2.1.310 (Claude Code)',
    conectado,
    metodo: conectado ? 'claude.ai' : null,
    plan: conectado ? familia : null,
    cuenta: conectado ? `org-ejemplo-${familia}` : null,
  };
};

/** Las tarjetas de las fotos hablan de la Terminal, corran donde corran. */
export const EN_LA_MAC: ComoEsta = { windows: false, distro: 'Ubuntu', instalacion: 'nativa' };

/** Lo que una escena de fotos puede cambiar. */
export const foto = {
  familia: process.env.VAREMO_FOTO_PLAN || 'max',
  /** Otro que el de esa cuenta: sin Claude Code, por ejemplo. */
  estado: null as ClaudeCodeStatus | null,
  /** Ya confirmó que no entrena con lo que trabaja. */
  privacidad: confirmar({}, { cuenta: 'org-ejemplo-max', plan: 'max' }),
  trabaja: {} as LoQueTrabaja,
  espera: false,
  /** La tarjeta de su versión que se ve: sólo a ésa se le contesta. */
  tarjeta: null as ClaudeCodeCard | null,
};

function suVista(): ClaudeAccountView {
  const plan = vecesDe({ detectado: foto.familia, elegido: deLaFila.elegido });
  return vista({
    e: cuentaDeEjemplo(foto.familia),
    trabaja: quienTrabaja(foto.trabaja),
    espera: foto.espera,
    plan: plan && !plan.supuesto ? plan.nombre : null,
    privacidad: foto.privacidad,
  });
}

function cambio(estado: Estado): ClaudeAccountView {
  const suya = suVista();
  avisar(estado, tabla.alCambioCuenta, suya);
  return suya;
}

type Ejemplo = Partial<Respuestas<typeof tabla & typeof claudeCode>>;

export const crearEjemplo = (estado: Estado): Ejemplo => ({
  // Nada se instala ni se abre: la probada ya quedó, y la ventana dice que corre.
  accionClaudeCode({ accion, clave }) {
    const suya = foto.tarjeta?.clave === clave ? foto.tarjeta : null;
    if (!suya || accion === 'luego' || accion === 'entendido') return null;
    const deAqui = { ...EN_LA_MAC, windows: process.platform === 'win32' };
    if (accion === 'terminal')
      return tarjeta('en_terminal', revisar('2.1.280', RANGO_EJEMPLO), deAqui);
    return tarjeta('volvio', revisar(RANGO_EJEMPLO.probada, RANGO_EJEMPLO), EN_LA_MAC);
  },
  estado: () => foto.estado ?? cuentaDeEjemplo(foto.familia),
  instalar: () => ({ ok: true }),
  entrar: () => true,
  // Nadie lee lo que haya copiado la persona, ni hay una entrada esperando.
  pegarCodigo: texto =>
    tomarCodigo(
      texto,
      async () => '',
      () => false,
    ),
  abrirPaginaCodigo: () => true,
  cuentaClaude: suVista,
  salirClaude(modo) {
    const que = decidir(modo, quienTrabaja(foto.trabaja).ocupado);
    if (que === 'preguntar') return { preguntar: true, ...suVista() };
    foto.espera = que === 'esperar';
    if (foto.espera) return cambio(estado);
    foto.familia = 'sin_cuenta';
    avisar(estado, tabla.alSalioClaude);
    return { ok: true };
  },
  noEsperarCuenta() {
    foto.espera = false;
    return cambio(estado);
  },
  privacidad: () => foto.privacidad,
  abrirPrivacidad: () => true,
  confirmarPrivacidad(de) {
    const suya = de?.cuenta ? de : { cuenta: `org-ejemplo-${foto.familia}`, plan: foto.familia };
    foto.privacidad = confirmar(foto.privacidad, suya);
    return foto.privacidad;
  },
});
