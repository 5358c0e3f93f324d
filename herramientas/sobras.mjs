// Lo que una prueba abrió se acaba con ella: la que falla a la mitad no alcanza a cerrarlo, y un programa
// que se queda detiene a toda la corrida. Se carga en el proceso de cada archivo de pruebas.
import { spawnSync } from 'node:child_process';

if (process.platform !== 'win32')
  process.on('exit', () => spawnSync('pkill', ['-P', String(process.pid)], { stdio: 'ignore' }));
