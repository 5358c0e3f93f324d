// Si Linux está listo y de quién es su cuenta. Recién prendida la compu, Linux tarda unos 7 segundos
// en contestar: por eso se pregunta aparte, una vez a la vez, y los demás leen lo que ya se sabe.
import { aLoMas } from '../../nucleo/principal/plazo.ts';
import type { Corto, CuentaLinux, Linux } from './tipos.ts';

/** Cuánto vale un "todavía no" antes de volver a preguntar. */
const ESPERA_NO_LISTO = 30_000;
/** Y al que ya contestaba y se cayó: casi siempre vuelve enseguida. */
const ESPERA_CAIDO = 5000;
/** Lo más que se le espera a uno que ya contestaba. */
const SE_TRABO = 20_000;
/** Y en cada clic, cuando ya se sabe que no contesta. */
const UN_MOMENTO = 2000;
/** El Python que deja la preparación de Linux, dentro de la casa de la cuenta. */
export const PYTHON_LINUX = '.local/share/varemo/python/bin';

function leerCuenta(entorno: string, numero: string): CuentaLinux {
  const limpio = (texto: string) => texto.replaceAll('\0', '');
  const variables = new Map(
    limpio(entorno)
      .split('\n')
      .map(renglon => renglon.trim())
      .filter(renglon => renglon.includes('='))
      .map(renglon => {
        const igual = renglon.indexOf('=');
        return [renglon.slice(0, igual), renglon.slice(igual + 1)];
      }),
  );
  const casa = variables.get('HOME') ?? '';
  if (!casa.startsWith('/')) throw new Error('No se encontró la carpeta de la cuenta en Linux.');
  const uid = Number(limpio(numero).trim());
  // Mientras se prepara, Linux entra como root: esa cuenta no es la de la persona.
  if (!Number.isInteger(uid) || uid <= 0)
    throw new Error('Linux todavía no tiene la cuenta de Varemo: falta prepararlo.');
  return { casa, usuario: variables.get('USER') ?? variables.get('LOGNAME') ?? '', uid };
}

type Listo = Pick<Linux, 'revisar' | 'comprobar' | 'listo' | 'enCurso' | 'cuenta' | 'olvidar'>;

/** `preguntar` corre un programa dentro de Linux. */
export function crearListo(preguntar: (...orden: string[]) => Promise<Corto>): Listo {
  let conocida: CuentaLinux | null = null;
  let estaListo = false;
  let yaContesto = false;
  let noListoDesde = 0;
  let corriendo: Promise<boolean> | null = null;
  // Lo que conteste una revisión de antes de `olvidar` ya no se guarda.
  let generacion = 0;

  async function pedirCuenta(): Promise<CuentaLinux> {
    const entorno = await preguntar('/usr/bin/env');
    if (entorno.codigo !== 0) throw new Error('Linux no contestó.');
    const numero = await preguntar('/usr/bin/id', '-u');
    if (numero.codigo !== 0) throw new Error('Linux no dijo qué cuenta es.');
    return leerCuenta(entorno.salida, numero.salida);
  }

  async function hacerRevision(inicio: number): Promise<boolean> {
    const mia = generacion;
    let respuesta = false;
    try {
      const cuenta = conocida ?? (await pedirCuenta());
      if (generacion === mia) conocida = cuenta;
      const python = preguntar('/usr/bin/test', '-x', `${cuenta.casa}/${PYTHON_LINUX}/python3`);
      const dicho = await (yaContesto ? aLoMas(SE_TRABO, python) : python);
      respuesta = dicho?.codigo === 0;
    } catch {
      respuesta = false;
    }
    if (generacion === mia) {
      estaListo = respuesta;
      yaContesto ||= respuesta;
      noListoDesde = respuesta ? 0 : inicio;
      corriendo = null;
    }
    return respuesta;
  }

  function revisar(ahora = Date.now()): Promise<boolean> {
    if (estaListo) return Promise.resolve(true);
    // Un reloj que se corrigió hacia atrás no la deja sin preguntar hasta esa hora.
    const espera = yaContesto ? ESPERA_CAIDO : ESPERA_NO_LISTO;
    if (noListoDesde > 0 && Math.abs(ahora - noListoDesde) < espera) return Promise.resolve(false);
    corriendo ??= hacerRevision(ahora);
    return yaContesto ? aLoMas(UN_MOMENTO, corriendo).then(Boolean) : corriendo;
  }

  function listo(ahora?: number): boolean {
    if (!estaListo) void revisar(ahora);
    return estaListo;
  }

  return {
    revisar,
    comprobar() {
      corriendo ??= hacerRevision(Date.now());
      return corriendo;
    },
    listo,
    // Al que ya contestaba y se trabó no se le espera en cada clic.
    enCurso: () => (yaContesto ? null : corriendo),
    cuenta() {
      if (conocida) return conocida;
      listo();
      throw new Error('Linux todavía no está listo para Varemo.');
    },
    olvidar() {
      conocida = null;
      estaListo = false;
      yaContesto = false;
      noListoDesde = 0;
      corriendo = null;
      generacion++;
    },
  };
}
