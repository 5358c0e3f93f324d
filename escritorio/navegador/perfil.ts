// Lo que el navegador encuentra en su carpeta al nacer: así no ofrece traducir, la página sale ya de su
// tamaño (cambiárselo después enseñaría un globo suyo) y lo que se ve antes del primer cuadro es el cielo.
import { mkdirSync, readFileSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';
import type { Datos } from './protocolo.ts';
import { ORIGEN } from './servidor.ts';

export interface Apariencia {
  /** El color de la ventana mientras no hay página, como `#050B1E`. */
  fondo: string;
  zoom: number;
}

export const canales = (color: string) =>
  [1, 3, 5].map(i => Number.parseInt(color.slice(i, i + 2), 16));
const esOscuro = (color: string) => canales(color).reduce((a, b) => a + b) < 384;

/** Un color como lo guarda el navegador: entero con signo, con su opacidad adelante. */
const comoEntero = (color: string) => Number.parseInt(`ff${color.slice(1)}`, 16) | 0;

/** Pone lo nuevo sobre lo que había; un valor indefinido se quita. */
function juntar(antes: Datos, nuevo: Datos): Datos {
  const junto = { ...antes };
  for (const [llave, valor] of Object.entries(nuevo))
    junto[llave] = valor && typeof valor === 'object' ? juntar(Object(junto[llave]), valor) : valor;
  return junto;
}

function leer(archivo: string): Datos {
  try {
    return Object(JSON.parse(readFileSync(archivo, 'utf8')));
  } catch {
    return {};
  }
}

const preferencias = ({ fondo, zoom }: Apariencia): Datos => {
  const esquema = esOscuro(fondo) ? 2 : 1;
  const color = comoEntero(fondo);
  const enLinux = process.platform === 'linux';
  return {
    translate: { enabled: false },
    // Si se cayó, no lo cuenta: la ventana vuelve sola.
    profile: { exit_type: 'Normal', exited_cleanly: true },
    browser: {
      theme: {
        color_scheme: esquema,
        color_scheme2: esquema,
        ...(!enLinux && { user_color: color, user_color2: color }),
        ...(!enLinux && { color_variant: 1, color_variant2: 1 }),
      },
    },
    // En Linux, los colores del escritorio, que son los de `vestir`; en los demás, uno propio.
    extensions: {
      theme: enLinux ? { system_theme: 1 } : { system_theme: 0, id: 'user_color_theme_id' },
    },
    partition: {
      per_host_zoom_levels: {
        x: {
          [new URL(ORIGEN).hostname]:
            zoom === 1 ? undefined : { zoom_level: Math.log(zoom) / Math.log(1.2) },
        },
      },
    },
  };
};

/** Contesta si quedó escrito: si no, el tamaño se pone con la página abierta. */
export function prepararPerfil(perfil: string, como: Apariencia): boolean {
  const archivo = join(perfil, 'Default', 'Preferences');
  try {
    mkdirSync(join(perfil, 'Default'), { recursive: true });
    writeFileSync(archivo, JSON.stringify(juntar(leer(archivo), preferencias(como))));
    return true;
  } catch {
    return false;
  }
}

const BASES = {
  'gtk-3.0': (oscuro: boolean) => `Adwaita/gtk-contained${oscuro ? '-dark' : ''}.css`,
  'gtk-4.0': (oscuro: boolean) => `Default/Default-${oscuro ? 'dark' : 'light'}.css`,
};

/** En Linux, el entorno con el que la ventana nace de ese color; vacío si no se pudo. */
export function vestir(perfil: string, fondo: string): NodeJS.ProcessEnv {
  if (process.platform !== 'linux') return {};
  try {
    for (const [version, base] of Object.entries(BASES)) {
      const carpeta = join(perfil, 'colores', 'themes', 'Varemo', version);
      mkdirSync(carpeta, { recursive: true });
      writeFileSync(
        join(carpeta, 'gtk.css'),
        `@import url("resource:///org/gtk/libgtk/theme/${base(esOscuro(fondo))}");
window, .background, headerbar, .titlebar, .view, textview text, toolbar { background: ${fondo}; }\n`,
      );
    }
  } catch {
    return {};
  }
  const otras = process.env.XDG_DATA_DIRS || '/usr/local/share:/usr/share';
  return { GTK_THEME: 'Varemo', XDG_DATA_DIRS: `${join(perfil, 'colores')}:${otras}` };
}
