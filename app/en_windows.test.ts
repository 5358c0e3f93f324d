// Una compu nueva con Windows, de lo primero que se ve a tener listo su Linux. Windows son aquí unos guiones, y su
// Linux es esta compu.
import { mkdirSync, symlinkSync, writeFileSync } from 'node:fs';
import { dirname, join } from 'node:path';
import { test } from 'node:test';
import { PYTHON } from '../plugin/de-prueba.ts';
import { carpetaPasajera } from './cimientos/nucleo/principal/archivos.ts';
import { abrirAplicacion } from './de-prueba.ts';

/** Sólo la aplicación cree que es Windows: lo demás de Node corre como en esta compu. */
const COMO_WINDOWS = `const suya = process.platform;
Object.defineProperty(process, 'platform', {
  get: () => (/leerSistema/.test(new Error().stack) ? 'win32' : suya),
});`;

const WSL = `
while [ "$1" != --exec ]; do [ $# = 0 ] && exit; [ "$1" = --cd ] && cd "$2"; shift; done
shift
case "$1 $#" in
  /usr/bin/id*) cat "$aqui/uid" ;;
  '/usr/bin/env 1') printf 'HOME=%s\\nUSER=ana\\n' "$aqui/casa" ;;
  *) HOME=$aqui/casa exec "$@" ;;
esac`;

const SONDA = {
  hipervisor: true,
  firmware: true,
  arquitectura: 9,
  tipo: 2,
  memoria: 16 * 2 ** 30,
  procesador: 'Intel',
  fabricanteProcesador: 'Intel',
  marca: 'HP',
  modelo: 'ProBook',
  sistema: 'Microsoft Windows 11 Pro',
  antivirus: 'Windows Defender | Kaspersky Plus',
};
const POWERSHELL = `
case "$*" in *-EncodedCommand*)
  printf %s "\${@: -1}" | base64 -d | tr -d '\\0' | grep -q Win32_ComputerSystem || exit 1
  echo '${JSON.stringify(SONDA)}'
  exit ;;
esac
echo 'varemo: paso 5'
[ -f "$aqui/pausado" ] || { echo 'SSL certificate problem: unable to get local issuer certificate'; exit 1; }
python=$aqui/casa/.local/share/varemo/python/bin
mkdir -p "$python"
printf '#!/bin/sh\\nexec "${PYTHON}" "$@"' > "$python/python3"
chmod +x "$python/python3"
echo 1000 > "$aqui/uid"`;

function windows(casa: string) {
  const system32 = join(casa, 'Windows/System32');
  const guion = (nombre: string, texto: string) => {
    const ruta = join(system32, nombre);
    mkdirSync(dirname(ruta), { recursive: true });
    writeFileSync(ruta, `#!/bin/bash\naqui='${system32}'\n${texto}\n`, { mode: 0o755 });
  };
  guion('wsl.exe', WSL);
  guion('WindowsPowerShell/v1.0/powershell.exe', POWERSHELL);
  writeFileSync(join(system32, 'uid'), '0');
  const deLinux = join(system32, 'casa');
  mkdirSync(deLinux);
  // Como la llama Windows, que aquí es un nombre cualquiera en la carpeta donde corre la aplicación.
  symlinkSync(deLinux, join(casa, `\\\\wsl.localhost\\Ubuntu${deLinux.replaceAll('/', '\\')}`));
  return {
    pausarAntivirus: () => writeFileSync(join(system32, 'pausado'), ''),
    entorno: {
      SystemRoot: join(casa, 'Windows'),
      NODE_OPTIONS: `--import="data:text/javascript,${encodeURIComponent(COMO_WINDOWS)}"`,
    },
  };
}

test('la primera vez, con un antivirus que revisa las conexiones cifradas', async t => {
  const casa = carpetaPasajera();
  const { entorno, pausarAntivirus } = windows(casa);
  const app = await abrirAplicacion(casa, entorno, { nueva: true });
  t.after(app.cerrar);
  await app.dice('#vista-compu-titulo', /^Kaspersky Plus revisa las conexiones cifradas$/);
  await app.pica('#compu-seguir');
  await app.pica('.paso-guia.actual .paso-accion button', 'Preparar');
  await app.pica('#linux-principal');
  await app.dice(
    '#linux-nota',
    /paso 5, “Python y sus paquetes”.*casi siempre el antivirus: páusalo/,
  );
  pausarAntivirus();
  await app.pica('#linux-principal');
  await app.dice('#vista-linux-titulo', /^Tu compu está lista$/);
  await app.pica('#linux-principal');
  await app.seVe('.paso-guia.hecho[data-paso="linux"]');
});
