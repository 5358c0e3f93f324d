// Los comandos cortos: versión, cuenta, actualizar, instalar y límite de uso. Lo poco que recuerda
// vive en su carpeta de configuración.
import { spawn } from 'node:child_process';
import { mkdirSync, readFileSync, writeFileSync } from 'node:fs';
import { homedir } from 'node:os';
import { join } from 'node:path';
import { createInterface } from 'node:readline';

import { CUENTA, NO_PUEDE, VERSION } from './ambiente.ts';

export const CONFIG = process.env.CLAUDE_CONFIG_DIR || join(homedir(), '.claude');
const ARCHIVO = join(CONFIG, 'suplente.json');
const PAGINA = 'https://claude.invalid/entrar';
/** A la que sube al ponerse al día, si no tiene una más nueva. */
const LA_DE_HOY = '2.1.300';

interface Recuerdo {
  version: string;
  conectado: boolean;
}

/** Sólo lo que le han cambiado; lo demás es lo que diga el ambiente. */
function cambiado(): Partial<Recuerdo> {
  try {
    return JSON.parse(readFileSync(ARCHIVO, 'utf8'));
  } catch {
    return {};
  }
}

const recordar = (): Recuerdo => ({
  version: VERSION,
  conectado: CUENTA !== 'ninguna',
  ...cambiado(),
});

export const versionDeHoy = (): string => recordar().version;

export const hayCuenta = (): boolean => recordar().conectado;

function guardar(cambios: Partial<Recuerdo>): void {
  mkdirSync(CONFIG, { recursive: true });
  writeFileSync(ARCHIVO, JSON.stringify({ ...cambiado(), ...cambios }));
}

const decir = (texto: string) => process.stdout.write(`${texto}\n`);

/** Cuánto lleva la cuenta: lo mismo en palabras que en los eventos. La Ultra no trae límite de 5 horas. */
export const USO = {
  semana: 0.31,
  cinco: CUENTA === 'ultra' ? null : 0.12,
  cadaSemana: 4 * 86_400,
  cadaCinco: 2 * 3600,
};

const cuando = (segundos: number) => {
  const fecha = new Date(Date.now() + segundos * 1000);
  const dia = fecha.toLocaleDateString('en-US', { month: 'short', day: 'numeric' });
  return `${dia} at ${fecha.getHours() % 12 || 12}${fecha.getHours() < 12 ? 'am' : 'pm'}`;
};

/**
 * Entra a la cuenta. Con un navegador puesto en BROWSER le da la página que regresa sola y espera el
 * código; sin él, la persona ya entró.
 */
function entrar(): Promise<number> {
  const navegador = process.env.BROWSER;
  if (!navegador) {
    guardar({ conectado: true });
    return Promise.resolve(0);
  }
  decir(`Abre esta página para entrar: \x1b[4m${PAGINA}?codigo\x1b[0m`);
  process.stdout.write('Paste code here if prompted > ');
  spawn(navegador, [`${PAGINA}?regresa`], { stdio: 'ignore' }).on('error', () => {});
  return new Promise(acabar => {
    const renglones = createInterface({ input: process.stdin });
    renglones.on('line', codigo => {
      if (!/^[^#]+#[^#]+$/.test(codigo)) {
        process.stderr.write('Invalid code\n');
        return;
      }
      guardar({ conectado: true });
      acabar(0);
    });
    renglones.on('close', () => acabar(1));
  });
}

function suCuenta() {
  if (CUENTA === 'api_key') return { authMethod: 'api_key' };
  const plan = CUENTA === 'ninguna' ? 'team' : CUENTA;
  const orgId = plan === 'team' ? 'suplente' : `suplente-${plan}`;
  return { authMethod: 'claude.ai', subscriptionType: plan, orgId };
}

const masNueva = (una: string, otra: string) =>
  una.localeCompare(otra, undefined, { numeric: true }) > 0 ? una : otra;

const COMANDOS: Record<string, (args: string[]) => number | Promise<number>> = {
  'auth status': () => {
    const { conectado } = recordar();
    decir(JSON.stringify(conectado ? suCuenta() : {}));
    return conectado ? 0 : 1;
  },
  'auth login': entrar,
  'auth logout': () => {
    guardar({ conectado: false });
    return 0;
  },
  update: () => {
    const version = masNueva(recordar().version, LA_DE_HOY);
    guardar({ version });
    decir(`Al día: ${version}`);
    return 0;
  },
  install: ([version]) => {
    if (!version) return 1;
    guardar({ version });
    decir(`Instalada: ${version}`);
    return 0;
  },
};

/** Corre el comando, o contesta null si no es ninguno de éstos. */
export function comandoCorto(sueltos: readonly string[]): number | Promise<number> | null {
  for (const [nombre, correr] of Object.entries(COMANDOS)) {
    const largo = nombre.split(' ').length;
    if (sueltos.slice(0, largo).join(' ') !== nombre) continue;
    return NO_PUEDE.includes(sueltos[largo - 1]!) ? 1 : correr(sueltos.slice(largo));
  }
  return null;
}

export const decirVersion = () => decir(`${recordar().version} (Claude Code, suplente de Varemo)`);

export function decirUso(): void {
  const renglon = (que: string, parte: number, falta: number) =>
    `${que}: ${Math.round(parte * 100)}% used · resets ${cuando(falta)}`;
  if (USO.cinco !== null) decir(renglon('Current session', USO.cinco, USO.cadaCinco));
  decir(renglon('Current week (all models)', USO.semana, USO.cadaSemana));
}
