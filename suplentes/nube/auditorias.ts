// Las auditorías que lleva cada compu del despacho, y quién puede firmarlas.
import type { AuditoriaAnunciada, Despacho } from './datos.ts';
import { type Pedido, rechazar } from './rutas.ts';

const CAMPOS = ['huella', 'ejercicio', 'nombre', 'identidad', 'carpetas'] as const;
/** Un nombre sin cifrar nunca debe llegar aquí. */
const CIFRADO = /^n1\.[\w-]+$/;

function leerAuditoria(dicha: unknown): AuditoriaAnunciada {
  const una = Object.fromEntries(
    CAMPOS.map(campo => [campo, String((dicha as AuditoriaAnunciada | null)?.[campo] ?? '')]),
  ) as unknown as AuditoriaAnunciada;
  const sana =
    /^[0-9a-f]{32}$/.test(una.huella) &&
    /^\d{4}$/.test(una.ejercicio) &&
    [una.nombre, una.identidad, una.carpetas].every(texto => CIFRADO.test(texto));
  return sana ? una : rechazar(400, 'Los nombres van cifrados con la llave del despacho.');
}

/** Lo que dice una compu toma el lugar de todo lo que había dicho antes. */
export function anunciar({ despacho, compu, cuerpo }: Pedido) {
  const suya = compu && despacho.compus[compu];
  if (!suya || !Array.isArray(cuerpo.auditorias))
    return rechazar(400, 'Falta qué compu es o qué auditorías lleva.');
  suya.auditorias = cuerpo.auditorias.map(leerAuditoria);
  const microsoft = cuerpo.microsoft as Despacho['microsoft'] | null;
  const desde = despacho.microsoft?.desde ?? '';
  if (microsoft && microsoft.desde > desde) despacho.microsoft = microsoft;
  const esOtra = despacho.microsoft && despacho.microsoft.desde > (microsoft?.desde ?? '');
  return { ok: true, ...(esOtra && { microsoft: despacho.microsoft }) };
}

/** Las de las otras compus: la que pregunta ya sabe las suyas. */
export function auditorias({ despacho, compu }: Pedido) {
  const filas = new Map<string, AuditoriaAnunciada & { personas: string[] }>();
  for (const [huella, una] of Object.entries(despacho.compus)) {
    if (huella === compu || una.quitada) continue;
    const persona = despacho.personas.find(({ id }) => id === una.de)?.nombre;
    for (const auditoria of una.auditorias ?? []) {
      const clave = `${auditoria.huella} ${auditoria.ejercicio}`;
      const fila = filas.get(clave) ?? { ...auditoria, personas: [] };
      if (persona && !fila.personas.includes(persona)) fila.personas.push(persona);
      filas.set(clave, fila);
    }
  }
  return { auditorias: [...filas.values()] };
}

export const socios = ({ despacho }: Pedido) => ({
  socios: despacho.personas
    .filter(({ rol, baja }) => rol === 'socio' && !baja)
    .map(({ id, nombre }) => ({ id, nombre })),
});
