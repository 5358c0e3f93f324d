import assert from 'node:assert/strict';
import { test } from 'node:test';
import { python } from '../../../../plugin/de-prueba.ts';
import { ultimoJson } from '../../../cimientos/programas/principal/respuesta.ts';
import { puestos } from './candados.ts';
import type { SessionEvent } from './eventos.ts';
import { type Falla, fallaDe } from './fallas.ts';

/** Como lo cuenta una sesión: `error` y `codigo` son sus campos. */
const dice = (texto: string, error?: string, codigo?: number): SessionEvent => ({
  type: 'assistant',
  message: { model: '<synthetic>', content: [{ type: 'text', text: texto }] },
  ...(error && { error }),
  ...(codigo && { api_error_status: codigo }),
});

const CASOS: [Falla | null, SessionEvent][] = [
  ['limite', dice("You've hit your session limit · resets 3pm", 'rate_limit', 429)],
  ['limite', dice("You've hit your Opus limit · resets Monday")],
  ['limite', dice('API Error: 429 {"type":"rate_limit_error"}')],
  ['ocupado', dice('API Error: Server is temporarily limiting requests', 'rate_limit', 429)],
  ['ocupado', dice('API Error: Repeated 529 Overloaded errors', 'overloaded', 529)],
  ['ocupado', dice('API Error: 500 Internal server error')],
  ['ocupado', dice('Request timed out', 'unknown')],
  ['ocupado', dice('Algo que nadie conoce', 'de_otra_version')],
  ['internet', dice('API Error: Connection refused (ECONNREFUSED)', 'unknown')],
  ['internet', dice('Unable to connect to API. Check your internet connection')],
  ['cuenta', dice('Not logged in · Please run /login', 'authentication_failed')],
  ['cuenta', dice('OAuth token revoked · Please run /login')],
  ['cuenta', dice('Login expired · Please run /login', 'unknown', 401)],
  ['permiso', dice('Your organization has disabled Claude subscription access')],
  ['permiso', dice('No', 'oauth_org_not_allowed')],
  ['permiso', dice('Your account is on hold', 'account_on_hold')],
  ['permiso', dice('Verify your account to continue', 'verification_required')],
  ['permiso', dice('API Error: could not load credentials', 'cloud_credential_error')],
  ['saldo', dice('Credit balance is too low', 'billing_error')],
  ['saldo', dice("You've hit your org's monthly spend limit", 'rate_limit', 429)],
  ['modelo', dice("There's an issue with the selected model (x)", 'model_not_found', 404)],
  ['modelo', dice('Claude Opus is not available with the Claude Pro plan')],
  ['largo', dice('Prompt is too long', 'invalid_request', 400)],
  ['largo', dice('Context limit reached · /compact or /clear to continue')],
  ['pesado', dice('Request too large (max 32MB)', 'invalid_request', 413)],
  ['rechazo', dice('API Error: 400 orphaned tool_result', 'invalid_request', 400)],
  // Contesta un comando suyo, o avisa que no había qué decir: ni respuesta ni falla.
  [null, dice('No response requested.')],
  // Esto sí lo escribió el asistente.
  [null, { type: 'assistant', message: { content: [{ type: 'text', text: 'Usage limit' }] } }],
];

test('lo que dice Claude Code cuando algo sale mal se entiende por sus campos y, si no, por sus palabras', () => {
  for (const [falla, ev] of CASOS) assert.equal(fallaDe(ev), falla, JSON.stringify(ev));
});

test('quien hace los papeles entiende lo mismo que el chat', () => {
  const suyos = CASOS.filter(([falla]) => falla !== null);
  const guion = `import json, sys
from asistente import fallas
print(json.dumps([fallas.de(ev) for ev in json.load(sys.stdin) if fallas.de_claude_code(ev)]))`;
  const { salida } = python(['-c', guion], { entrada: suyos.map(([, ev]) => ev) });
  assert.deepEqual(
    ultimoJson(salida),
    suyos.map(([falla]) => falla),
  );
});

test('los candados están si corrió el gancho de inicio del plugin, no el de alguien más', () => {
  const gancho = (datos: object) => ({ type: 'system', subtype: 'hook_response', ...datos });
  const suyo = '{"hookSpecificOutput": {"additionalContext": "<varemo>\\nTrabajas en Varemo"}}';
  const casos: [boolean, SessionEvent][] = [
    [true, gancho({ hook_event: 'SessionStart', output: suyo, stdout: suyo })],
    [true, gancho({ hook_name: 'SessionStart:resume', stdout: suyo })],
    [true, gancho({ hook_event: 'SessionStart' })],
    [false, gancho({ hook_event: 'SessionStart', output: '', stdout: '' })],
    [false, gancho({ hook_event: 'SessionStart', output: 'Reglas de la empresa' })],
    [false, gancho({ hook_event: 'PreToolUse', output: suyo })],
    [false, { ...gancho({ hook_event: 'SessionStart' }), subtype: 'hook_started' }],
  ];
  const eventos = casos.map(([, ev]) => ev);
  const guion = `import json, sys
from asistente import fallas
print(json.dumps([fallas.con_candados(ev) for ev in json.load(sys.stdin)]))`;
  const debe = casos.map(([si]) => si);
  assert.deepEqual(eventos.map(puestos), debe);
  assert.deepEqual(ultimoJson(python(['-c', guion], { entrada: eventos }).salida), debe);
});
