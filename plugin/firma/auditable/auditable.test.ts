import assert from 'node:assert/strict';
import { after, before, test } from 'node:test';
import { python } from '../../de-prueba.ts';
import { auditoriaPorFirmar, conNube, sinLoDeTodas } from '../de-prueba.ts';

let nube: Awaited<ReturnType<typeof conNube>>;
before(async () => {
  nube = await conNube();
});
after(() => nube.cerrar());

const PROPUESTA = {
  senales: [{ texto: 'El dueño decide todo.', fuente: 'la entrevista' }],
  recomienda: 'sustantivo',
  por_que: 'Con pruebas de detalle se cubre.',
};

test('si se puede auditar lo decide quien firma; si no se acepta, los papeles de pruebas no corren', async () => {
  const papel = { nombre: 'Bancos', estado: 'pendiente', rubro: '500' };
  const { cwd, calendario, correr, dejar, leer } = auditoriaPorFirmar([papel]);
  assert.equal('auditable' in calendario(), false);
  assert.match(correr('auditable.py', ['proponer', '--desde', '-'], {}).falla!, /por_que/);
  assert.equal(correr('auditable.py', ['proponer', '--desde', '-'], PROPUESTA).falla, null);
  const { auditable, antes_de_firmar: antes } = calendario();
  assert.equal(auditable.situacion, 'por_decidir');
  assert.deepEqual(sinLoDeTodas(antes.impide), [auditable.impide]);

  const decidir = async (compu: string, salida: string, vio: string, razon = '-Limita el acceso') =>
    (
      await nube.decidir(cwd, compu, 'auditable.py', [
        'decidir',
        `--salida=${salida}`,
        `--razon=${razon}`,
        `--vio=${vio}`,
      ])
    ).falla;
  const { huella } = auditable;
  assert.match((await decidir('nube.json', 'salvedad', huella))!, /sólo el socio que firma/);
  assert.match((await decidir('nube-socio.json', 'otra', huella))!, /tres salidas/);
  assert.match((await decidir('nube-socio.json', 'salvedad', huella, 'porque sí'))!, /razón/);
  assert.match((await decidir('nube-socio.json', 'salvedad', 'otra'))!, /ya es otra cosa/);

  assert.equal(await decidir('nube-socio.json', 'salvedad', huella), null);
  const { resuelve, recomendacion } = leer('pendientes').pendientes[0];
  assert.deepEqual([resuelve, recomendacion], ['socio', undefined], 'un “Así” lo cerraría hoy');
  // La misma salida con otra razón es el mismo pendiente; con otra salida, ya no hay qué preguntar.
  const otra = 'Todavía no se alcanza el almacén';
  assert.equal(await decidir('nube-socio.json', 'salvedad', huella, otra), null);
  const [pendiente, ...demas] = leer('pendientes').pendientes;
  assert.deepEqual([pendiente.estado, demas.length], ['abierta', 0]);
  assert.match(pendiente.observado, /no se alcanza el almacén/);
  assert.equal(calendario().auditable.impide, null);
  const pide = [{ area: 'Bancos', pide: 'La balanza', para: '2027-02-01', visita: 'final' }];
  assert.equal(correr('solicitudes.py', ['pedir', '--quien=Ana', '--desde=-'], pide).falla, null);
  const sePide = () => {
    const { correo, avisos } = calendario();
    return [correo.total, avisos.length];
  };
  const leEspera = () => {
    const { antes_de_firmar: firmar, calidad } = calendario();
    return [firmar.decide.length, calidad.sin_encargo];
  };
  assert.deepEqual(sePide(), [1, 1]);
  assert.deepEqual(leEspera(), [1, false]);
  assert.equal(await decidir('nube-socio.json', 'no_aceptar', huella), null);
  assert.deepEqual(sePide(), [0, 0], 'sin encargo no se le pide nada al cliente, ni vence nada');
  assert.deepEqual(leEspera(), [0, true], 'ni a quien firma nada para fechar el informe');
  const avance = leer('avance');
  avance.ejercicios[2026].fechas = {};
  dejar('avance', avance);
  const enElCalendario = () =>
    calendario().antes_de_firmar.donde.filter((uno: string) => /carta|independencia/.test(uno));
  assert.deepEqual(enElCalendario(), [], 'nada lleva a un renglón que el calendario ya no tiene');
  assert.equal(leer('pendientes').pendientes[0].estado, 'resuelta');
  const hoy = calendario().auditable;
  assert.deepEqual([hoy.frena_pruebas, hoy.decision.contra], [true, true]);
  assert.match(hoy.impide, /no aceptó el encargo/);
  const { impide: detienen } = calendario().antes_de_firmar;
  assert.deepEqual(detienen, [hoy.impide], 'sin informe que fechar, nada más lo detiene');
  assert.match(calendario().cobertura.texto, /^No hay informe que fechar: /);
  const guion = `
import sys
from agenda.semana import _la_revisa
from expediente.auditable import no_corre
print([no_corre(sys.argv[1], "2026", rubro) for rubro in ("500", "GENERALES")])
calidad = {"situacion": "en_revision", "impide": "falta terminarla", "decision": {"revisor": {"persona_id": "p2"}}}
print([_la_revisa({"calidad": {**calidad, "sin_encargo": sin}}) for sin in (False, True)])`;
  assert.match(python(['-c', guion, cwd]).salida, /\[True, False\]\n\['p2', None\]/);
  assert.equal(await decidir('nube-socio.json', 'sustantivo', huella), null);
  assert.deepEqual(sePide(), [1, 1], 'si después sí se acepta, se sigue pidiendo');
  assert.deepEqual(enElCalendario(), ['independencia', 'carta']);
  const despues = correr('auditable.py', ['proponer', '--desde', '-'], PROPUESTA);
  assert.match(despues.dicho.mensaje, /ya lo decidió/);
});
