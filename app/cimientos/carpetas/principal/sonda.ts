// La sonda: pregunta por las carpetas que no contestan sin que nadie espere por ella. Cada pregunta ocupa
// un hilo hasta que la carpeta conteste, y aquí hay de sobra.
import { open, opendir, stat } from 'node:fs/promises';
import { createInterface } from 'node:readline';

async function tocar(ruta: string): Promise<void> {
  if ((await stat(ruta)).isDirectory()) {
    const carpeta = await opendir(ruta);
    await carpeta.read();
    await carpeta.close();
  } else {
    const archivo = await open(ruta);
    await archivo.read(Buffer.alloc(1), 0, 1);
    await archivo.close();
  }
}

createInterface({ input: process.stdin })
  .on('line', renglon => {
    const { n, ruta } = JSON.parse(renglon);
    const contestar = (codigo: string | null) =>
      process.stdout.write(`${JSON.stringify({ n, codigo })}\n`);
    tocar(ruta).then(
      () => contestar(null),
      (error: NodeJS.ErrnoException) => contestar(error.code ?? 'ERROR'),
    );
  })
  // La aplicación ya no está, y una lectura detenida no dejaría acabar a este proceso.
  .on('close', () => process.kill(process.pid, 'SIGKILL'));
