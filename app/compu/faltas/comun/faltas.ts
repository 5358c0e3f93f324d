// Lo que le puede faltar a una compu: qué pasa y cómo se arregla, en palabras de todos los días.
import { conComas } from '../../../cimientos/texto/comun/cifras.ts';
import { enumerar } from '../../../cimientos/texto/comun/enumerar.ts';
import { consejos } from '../../../fila/turnos/comun/memoria/compu_chica.ts';
import { esDeWindows } from './antivirus.ts';
import { DESCARGA, SITIOS } from './ligas.ts';
import type { ComputerFault, PythonProbe } from './revision.ts';

/**
 * The three flags become optional and the other fields stay as ComputerFault demands, so a new
 * fault that forgets its title or its steps doesn't compile.
 */
type Falta = Omit<ComputerFault, 'revisar' | 'bloquea' | 'aviso'> & Partial<ComputerFault>;

/** Mientras no diga otra cosa, le falta a la compu, deja seguir y se va al revisar otra vez. */
const falta = (suya: Falta): ComputerFault => ({
  revisar: true,
  bloquea: false,
  aviso: false,
  ...suya,
});

/**
 * Shared by the faults that are cured by installing again: missing files and the Python that comes
 * inside.
 */
export const BAJAR_OTRA_VEZ = { texto: 'Bajar Varemo otra vez', liga: DESCARGA };
const SERIE = '3.14';

/**
 * Gives null when no file is missing. With two missing, one of them under windows/, antivirus
 * ['Windows Defender', 'Avast'] and Linux not ready, the text reads “A Varemo le faltan 2 archivos
 * en esta compu (tu antivirus es Avast). Sin ellos no se puede preparar tu compu.”
 */
export function faltaArchivos(
  faltan: readonly string[],
  antivirus: readonly string[],
  linuxListo: boolean,
): ComputerFault | null {
  if (faltan.length === 0) return null;
  const varios = faltan.length > 1;
  // Once Linux is ready, a missing file under windows/ no longer stops the preparation, so the
  // milder sentence is used.
  const paraLinux = !linuxListo && faltan.some(ruta => ruta.startsWith('windows/'));
  // The first antivirus that isn't the one from Windows. If there is none, suyo is undefined and
  // the parenthesis is left out of the text.
  const suyo = antivirus.find(nombre => !esDeWindows(nombre));
  const cuantos = varios ? `faltan ${faltan.length} archivos` : 'falta un archivo';
  const sinEso = `Sin ${varios ? 'ellos' : 'él'}`;
  // The sentence gives the full count, but the list carries at most 20 paths: with 25 missing, the
  // text says 25 and faltan holds the first 20.
  return falta({
    clave: 'archivos',
    titulo: `Parece que tu antivirus apartó ${varios ? 'archivos' : 'un archivo'} de Varemo`,
    texto: [
      `A Varemo le ${cuantos} en esta compu${suyo ? ` (tu antivirus es ${suyo})` : ''}.`,
      paraLinux
        ? `${sinEso} no se puede preparar tu compu.`
        : `${sinEso}, algo de Varemo puede fallar.`,
    ].join(' '),
    haz: [
      'Abre tu antivirus, entra a su cuarentena y restaura lo que sea de Varemo. Luego pica “Revisar otra vez”.',
      'Si no está ahí, vuelve a instalar Varemo encima del de antes: tus auditorías y tus papeles no se tocan.',
    ],
    boton: BAJAR_OTRA_VEZ,
    paraLinux,
    faltan: faltan.slice(0, 20),
  });
}

/** `desarrollo`: corre con el Python de la compu, sea cual sea; nadie lo trae adentro. */
export function faltaPython(sonda: PythonProbe | null, desarrollo = false): ComputerFault | null {
  // A null probe, or one without a version, means that Python didn't answer; both end up as null
  // and count as missing.
  const version = sonda && 'version' in sonda ? sonda.version : null;
  // The dot after the series matters: 3.14.3 passes, while 3.13.9 and a hypothetical 3.140.1
  // don't. In development any version that answers will do.
  const sirve = version !== null && (desarrollo || version.startsWith(`${SERIE}.`));
  // In development there is no download button, because installing Varemo again wouldn't bring a
  // Python.
  const arreglo = desarrollo
    ? { haz: [`Instala Python ${SERIE} en esta compu.`, 'Luego abre Varemo otra vez.'] }
    : {
        haz: [
          'Vuelve a instalar Varemo: bájalo otra vez y arrástralo a Aplicaciones, encima del de antes. Trae su Python adentro.',
        ],
        boton: BAJAR_OTRA_VEZ,
      };
  // Goes before the certificates, which say nothing useful when Python itself doesn't serve. The
  // two faults of this function are the ones in this file that set bloquea, so they don't let the
  // person continue.
  if (!sirve) {
    // Filled when a Python did answer but from another series: 3.12.4 adds “(el de esta compu es
    // 3.12.4)”. Without an answer nothing is added.
    const otra = version ? ` (el de esta compu es ${version})` : '';
    return falta({
      clave: 'python',
      titulo: desarrollo ? 'Falta Python' : `Falta Python ${SERIE}`,
      texto: desarrollo
        ? 'Con él corren los programas de Varemo, y en esta compu no responde. Sin él, Varemo no puede trabajar.'
        : `Varemo lo trae adentro para traer las copias, mandar lo que reportas y hacer los papeles, y en esta compu no responde${otra}. Sin él, Varemo no puede trabajar.`,
      ...arreglo,
      bloquea: true,
    });
  }
  // From here on the version serves. A probe with a non-empty certificados leaves nothing to
  // report; an empty or absent one becomes the fault below.
  if (sonda && 'certificados' in sonda && sonda.certificados) return null;
  return falta({
    clave: 'certificados',
    titulo: 'Tu Python no reconoce los certificados',
    texto:
      'Sin ellos, Varemo no puede hablar con la nube de tu despacho: no salen las copias ni lo que reportas.',
    ...arreglo,
    bloquea: true,
  });
}

/**
 * The step is an action with its own confirmation, since it closes the application. It goes as a
 * notice and without checking again: the move reopens Varemo by itself.
 */
export const faltaAplicaciones = (): ComputerFault =>
  falta({
    clave: 'aplicaciones',
    titulo: 'Varemo no está en Aplicaciones',
    texto:
      'Abierto desde otro lugar (la descarga o el Escritorio), puede no actualizarse solo y es fácil borrarlo sin querer.',
    haz: [
      'Pica “Moverlo a Aplicaciones”: Varemo se cierra y se vuelve a abrir desde ahí. Lo tuyo no se toca.',
    ],
    accion: {
      texto: 'Moverlo a Aplicaciones',
      pregunta: '¿Mover Varemo a Aplicaciones?',
      detalle: 'Varemo se cierra y se vuelve a abrir desde Aplicaciones. Lo tuyo no se toca.',
      boton: 'Moverlo',
    },
    revisar: false,
    aviso: true,
  });

/**
 * Doesn't compare versions: whoever calls has already decided that the system is too old, and
 * nombre goes into the title as it comes. It keeps the defaults, so it lets the person continue.
 */
export const faltaSistema = (nombre: string, esWindows: boolean): ComputerFault =>
  falta({
    clave: 'sistema',
    titulo: `Tu ${esWindows ? 'compu' : 'Mac'} tiene ${nombre}`,
    texto: esWindows
      ? 'Varemo pide Windows 11, o Windows 10 versión 2004 o posterior: con uno anterior no se puede preparar Linux.'
      : 'Varemo pide macOS 13 Ventura o posterior.',
    haz: [
      esWindows
        ? 'Actualiza Windows en Configuración › Actualización y seguridad › Windows Update.'
        : 'Actualiza tu Mac en Preferencias del Sistema › Actualización de software.',
      'Luego abre Varemo otra vez.',
    ],
  });

/**
 * false doesn't mean that the processor is fine but that Windows is 32-bit, so call it just when
 * one of the two cases is certain. Checking again is off because neither changes while the person
 * waits.
 */
export const faltaProcesador = (esArm: boolean): ComputerFault =>
  falta({
    clave: 'procesador',
    titulo: esArm ? 'Tu compu tiene un procesador ARM' : 'Tu Windows es de 32 bits',
    texto: esArm
      ? 'Varemo para Windows necesita un procesador Intel o AMD de 64 bits: sus programas de Linux no corren en uno ARM.'
      : 'Varemo necesita Windows de 64 bits, con procesador Intel o AMD.',
    haz: [
      esArm
        ? 'Usa Varemo en una compu con Windows y procesador Intel o AMD, o en una Mac.'
        : 'Usa Varemo en una compu con Windows de 64 bits, o en una Mac.',
    ],
    revisar: false,
  });

/** Cómo prenderla lo enseña la pantalla, con las instrucciones de la marca. */
export const faltaVirtualizacion = (): ComputerFault =>
  falta({
    clave: 'virtualizacion',
    titulo: 'La virtualización está apagada',
    texto:
      'Varemo trabaja dentro de Linux, y Linux necesita la virtualización del procesador. En esta compu está apagada.',
    haz: [],
  });

/**
 * gb is printed as it arrives, so it must come already rounded. dias goes to consejos, which is
 * where the advice to restart comes from. Another check wouldn't add memory, hence revisar: false.
 */
export const faltaMemoria = (gb: number, dias: number, esWindows: boolean): ComputerFault =>
  falta({
    clave: 'memoria',
    titulo: `Tu compu tiene ${gb} GB de memoria`,
    texto:
      'Varemo pide 8 GB como mínimo: con menos, la compu se puede trabar mientras corre un papel.',
    haz: [
      'Si puedes, usa una compu con 8 GB o más: con 16 GB corre 4 papeles a la vez.',
      ...consejos(dias, esWindows),
    ],
    revisar: false,
  });

/**
 * What the space is for, by place. Windows has two entries because before Linux is prepared the
 * space is also for installing it.
 */
const PARA_QUE = {
  windows: (gb: number) =>
    `Varemo necesita unos ${gb} GB libres para las leyes y la copia de cada auditoría.`,
  windowsSinLinux: (gb: number) =>
    `Para preparar Linux y sus programas hacen falta unos ${gb} GB libres, con las leyes.`,
  mac: (gb: number) => `Varemo y sus programas necesitan unos ${gb} GB libres, con las leyes.`,
  linux: (gb: number) => `Varemo y sus programas necesitan unos ${gb} GB libres, con las leyes.`,
};
/**
 * Has no windowsSinLinux entry: the way to free space in Windows is the same with or without
 * Linux, and faltaEspacio makes that translation.
 */
const COMO_LIBERAR = {
  windows: [
    'Vacía la Papelera de reciclaje: lo que mandas ahí sigue ocupando lugar hasta vaciarla (clic derecho en su ícono del escritorio › Vaciar Papelera de reciclaje).',
    'Libera espacio: en Configuración › Sistema › Almacenamiento ves qué ocupa más.',
  ],
  mac: [
    'Vacía la Papelera: lo que mandas ahí sigue ocupando lugar hasta vaciarla (en el Finder, Finder › Vaciar Papelera).',
    'Libera espacio: en Configuración del Sistema (o Ajustes del Sistema) › General › Almacenamiento ves qué ocupa más.',
  ],
  linux: ['Vacía la Papelera y libera espacio.'],
};

/**
 * Comes from the keys of PARA_QUE, so a place added there also needs its steps in COMO_LIBERAR or
 * a case in faltaEspacio.
 */
export type EnDonde = keyof typeof PARA_QUE;

/**
 * With 2.4 free, 5 asked for and 'mac', the title is “Te quedan 2.4 GB libres en el disco” and the
 * text asks for some 5 GB. It doesn't compare the two figures; that is up to the caller.
 */
export const faltaEspacio = (libreGB: number, pide: number, donde: EnDonde): ComputerFault =>
  falta({
    clave: 'espacio',
    titulo: `Te quedan ${conComas(libreGB)} GB libres en el disco`,
    texto: PARA_QUE[donde](pide),
    haz: [
      ...COMO_LIBERAR[donde === 'windowsSinLinux' ? 'windows' : donde],
      'Luego pica “Revisar otra vez”.',
    ],
  });

/**
 * A notice and not a lack: the antivirus may get in the way, but nothing has failed yet. Checking
 * again would find it still installed, so revisar is off. The sites to allow come from SITIOS, so
 * the advice follows that list.
 */
export const faltaAntivirus = (nombre: string): ComputerFault =>
  falta({
    clave: 'antivirus',
    titulo: `${nombre} revisa las conexiones cifradas`,
    texto:
      'Puede no dejarte entrar a Claude (su página dice “No se pudo verificar tu navegador”) ni dejar que OneDrive entre a la carpeta de tu cliente.',
    haz: [
      'Si pasa, pausa el antivirus unos minutos (desde su ícono, junto al reloj), entra y vuelve a prenderlo: Varemo te avisa si se queda en pausa. La invitación del Team de tu despacho también la puedes aceptar desde tu celular.',
      `Para que no pase: que tu persona de sistemas deje pasar ${enumerar(SITIOS)} en el antivirus.`,
    ],
    revisar: false,
    aviso: true,
  });

/**
 * Unlike faltaAntivirus, it keeps revisar on, because a pause does end and a new check can see it.
 */
export const faltaPausa = (nombre: string): ComputerFault =>
  falta({
    clave: 'pausa',
    titulo: `${nombre} sigue en pausa`,
    texto:
      'Si lo pausaste para entrar a Claude o a OneDrive, ya puedes prenderlo: mientras siga en pausa, no cuida tu compu.',
    haz: [
      'Búscalo junto al reloj (su ícono) y reanuda la protección.',
      'Este aviso se quita solo cuando Varemo lo vea prendido; con “Revisar otra vez” lo mira ya.',
    ],
    aviso: true,
  });
