// Una sola aplicación por carpeta de datos. La primera se queda escuchando; la que llega después la
// encuentra, le avisa y se va.
//
// En Windows el sistema da un canal con nombre a un solo proceso y lo suelta cuando muere. En Mac y
// Linux el archivo del canal sobrevive a su dueño, y quitarlo entre varios sería una carrera: por eso
// cada dueño toma el número que sigue (`turno/1`, `turno/2`…), el más alto manda y nunca se quita.
import { createHash, randomBytes } from 'node:crypto';
import {
  mkdirSync,
  mkdtempSync,
  readdirSync,
  readlinkSync,
  realpathSync,
  rmSync,
  symlinkSync,
} from 'node:fs';
import { connect, createServer, type Server } from 'node:net';
import { tmpdir } from 'node:os';
import { dirname, join, resolve } from 'node:path';

/** Lo más largo que puede ser la ruta de un canal en Mac. */
const LARGO = 100;
/** Cuánto se espera a que conteste una aplicación que sí está, aunque esté ocupada. */
const PACIENCIA = 3000;

/**
 * Toma el turno de esa carpeta; contesta false si otro proceso lo tiene. Él ya se enteró; si no hubo modo de avisarle,
 * `sinAvisar`.
 */
export async function tomarTurno(
  datos: string,
  alLlegarOtro: () => void,
  sinAvisar = () => {},
  sistema = process.platform,
): Promise<boolean> {
  // Las demás cuentas de la compu no entran: aquí queda lo que la persona escribió de sus clientes.
  mkdirSync(datos, { recursive: true, mode: 0o700 });
  const enWindows = sistema === 'win32';
  const tomar = enWindows ? tomarEnWindows : tomarConNumero;
  const desde = Date.now();
  for (;;) {
    const respuesta = await tomar(realpathSync(datos), alLlegarOtro);
    if (respuesta !== 'otra vez') return respuesta === 'mio';
    if (!enWindows) continue;
    // Ahí un canal ocupado es de alguien vivo, aunque no se deje hablar: a la que abrió un administrador, sólo él le habla.
    if (Date.now() - desde > PACIENCIA) {
      sinAvisar();
      return false;
    }
    await new Promise(listo => setTimeout(listo, 100));
  }
}

type Intento = 'mio' | 'de otro' | 'otra vez';

async function tomarEnWindows(datos: string, alLlegarOtro: () => void): Promise<Intento> {
  const huella = createHash('sha256').update(datos.toLowerCase()).digest('hex').slice(0, 32);
  const canal = `\\\\.\\pipe\\varemo-${huella}`;
  if (await escuchar(canal, alLlegarOtro)) return 'mio';
  return (await avisar(canal)) ? 'de otro' : 'otra vez';
}

async function tomarConNumero(datos: string, alLlegarOtro: () => void): Promise<Intento> {
  const carpeta = join(datos, 'turno');
  mkdirSync(carpeta, { recursive: true });
  const ultimo = masAlto(carpeta);
  if (ultimo > 0 && (await avisar(canalDe(carpeta, ultimo)))) return 'de otro';

  // El número aparece cuando su canal ya escucha: uno que no contesta es de un proceso que murió.
  const canal = canalNuevo(carpeta);
  const servidor = await escuchar(canal, alLlegarOtro);
  if (!servidor) throw new Error(`No se pudo escuchar en ${canal}.`);
  const mio = ultimo + 1;
  const puesto = ponerNumero(carpeta, mio, canal);
  if (puesto && masAlto(carpeta) === mio) {
    for (const n of numeros(carpeta)) if (n < mio) quitarNumero(carpeta, n);
    return 'mio';
  }
  servidor.close();
  if (puesto) quitarNumero(carpeta, mio);
  else quitarCanal(carpeta, canal);
  return 'otra vez';
}

const numeros = (carpeta: string) =>
  readdirSync(carpeta)
    .filter(nombre => /^\d+$/.test(nombre))
    .map(Number);

const masAlto = (carpeta: string) => Math.max(0, ...numeros(carpeta));

function canalDe(carpeta: string, numero: number): string {
  try {
    return resolve(carpeta, readlinkSync(join(carpeta, String(numero))));
  } catch {
    return '';
  }
}

function canalNuevo(carpeta: string): string {
  const cerca = join(carpeta, `c${randomBytes(4).toString('hex')}`);
  return Buffer.byteLength(cerca) <= LARGO
    ? cerca
    : join(mkdtempSync(join(tmpdir(), 'varemo-turno-')), 'c');
}

function ponerNumero(carpeta: string, numero: number, canal: string): boolean {
  try {
    symlinkSync(canal, join(carpeta, String(numero)));
    return true;
  } catch (error) {
    if ((error as NodeJS.ErrnoException).code === 'EEXIST') return false;
    throw error;
  }
}

function quitarNumero(carpeta: string, numero: number): void {
  const canal = canalDe(carpeta, numero);
  rmSync(join(carpeta, String(numero)), { force: true });
  if (canal) quitarCanal(carpeta, canal);
}

function quitarCanal(carpeta: string, canal: string): void {
  const sola = dirname(canal);
  rmSync(sola === carpeta ? canal : sola, { recursive: true, force: true });
}

/** Contesta null si ese canal ya es de otro. */
function escuchar(canal: string, alLlegarOtro: () => void): Promise<Server | null> {
  return new Promise((bien, mal) => {
    const servidor = createServer(otro => {
      otro.on('error', () => {});
      otro.end('ya');
      alLlegarOtro();
    });
    servidor.on('error', (error: NodeJS.ErrnoException) =>
      error.code === 'EADDRINUSE' ? bien(null) : mal(error),
    );
    servidor.listen(canal, () => bien(servidor));
    // El turno no es razón para que el proceso siga vivo.
    servidor.unref();
  });
}

/** Le avisa a quien tenga el canal; contesta si hay alguien. */
function avisar(canal: string): Promise<boolean> {
  return new Promise(bien => {
    if (!canal) return bien(false);
    let hayAlguien = false;
    const cable = connect(canal);
    const plazo = setTimeout(() => {
      hayAlguien = !cable.connecting;
      cable.destroy();
    }, PACIENCIA);
    cable.on('data', () => {
      hayAlguien = true;
    });
    // Si se corta sin contestar, el otro se estaba acabando y el turno queda libre.
    cable.on('error', () => {});
    cable.on('close', () => {
      clearTimeout(plazo);
      bien(hayAlguien);
    });
  });
}
