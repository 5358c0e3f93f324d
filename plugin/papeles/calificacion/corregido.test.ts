import assert from 'node:assert/strict';
import { mkdirSync, readFileSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';
import { test } from 'node:test';
import { carpetaPasajera } from '../../../app/cimientos/nucleo/principal/archivos.ts';
import { programa, python } from '../../de-prueba.ts';

// Un papel entregado, y su corrección hecha como la hace el asistente: celdas sueltas de su libro.
const CORREGIR = `
import json, sys
from pathlib import Path
from shutil import copy
from openpyxl import load_workbook
from expediente import avance
from cimientos.formato.cambiar import cambiar
from cimientos.formato.libro import Encabezado, escribir
from cimientos.formato.preparo import QUIEN, firma
from papeles.hechura import corridas

trabajo, (corrida, cambios, sigue_a) = Path.cwd(), json.load(sys.stdin)
libro = trabajo / "entregas" / "Bancos (AGENTE).xlsx"
resta = {"formula": "=B{fila}-C{fila}"}
sigue_a or escribir(libro, Encabezado("Muestra", "Bancos", "500", "2026", QUIEN, "25/12/2026"), {
    "objetivo": "Que existan", "procedimiento": ["Se comparó"], "conclusion": "Existen",
    "hojas": [{"nombre": "Bancos", "columnas": ["Cuenta", "Libros", "Banco", "Dif."], "total": True,
               "renglones": [{"celdas": ["Uno", 10, 7, resta], "fuente": "Edo.pdf"}]}]})
antes = corridas.carpeta(trabajo, corrida) / "antes"
antes.mkdir(parents=True)
copy(libro, antes)
# Otro día: se firma otra vez, y eso no es algo que nadie pidió.
print(json.dumps(cambiar(libro, cambios, preparo=firma(f"{int(corrida):02d}/01/2027"))))
assert firma(f"{int(corrida):02d}/01/2027") in [c.value for c in load_workbook(libro)["Bancos"][1]]
corrige = {"de": "x", "que": [{"que": "El saldo del banco es 8"}, {"que": "Di la fecha"}]}
estaba = {"estado": "por_calificar", "corrida": sigue_a} if sigue_a else None
corridas.anotar(trabajo, corrida, corrige=corrige, estaba=estaba, entrega=["entregas/Bancos (AGENTE).xlsx"])
avance.anotar_papel(trabajo, "2026", "500", "Bancos", "por_calificar", corrida=corrida)
`;

test('un papel corregido pasa con lo que cambió; lo que nadie pidió se explica o no pasa', () => {
  const cwd = carpetaPasajera();
  mkdirSync(join(cwd, '_control'));
  writeFileSync(join(cwd, '_control/alta.json'), '{"empresa":"Muestra","ejercicios":{"2026":{}}}');
  const avance = (accion: string, entrada?: unknown, ...mas: string[]) => {
    const cual = accion === 'alcance' ? [] : ['--rubro', '500', '--nombre', 'Bancos'];
    const desde = entrada ? ['--desde', '-'] : [];
    return programa('avance.py', [accion, ...cual, ...desde, ...mas], { cwd, entrada });
  };
  const rubros = [{ clave: '500', nombre: 'Bancos' }];
  const papeles = [{ rubro: '500', nombre: 'Bancos', estado: 'por_calificar', corrida: '1' }];
  avance('alcance', { rubros, papeles });
  // Con su pura nota llegaría a la persona como si hubiera pasado.
  const sinDecir = avance('calificado', { resultado: 'no_pasa', nota: 'Se hace otra vez.' });
  assert.match(sinDecir.falla!, /di en “corregir”/);
  const corregir = [
    { que: 'El saldo del banco es 8', celdas: 'Bancos!C12:C14', pendientes: ['P3'] },
    { que: 'Lo que diga el encargado', pendientes: ['P4'] },
  ];
  assert.equal(
    avance('calificado', { resultado: 'cifra', corregir }).dicho.papel.estado,
    'por_corregir',
  );

  /** `sigueA`: la que nadie había calificado cuando se pidió ésta. */
  const hacer = (corrida: string, cambios: object[], sigueA: string | null = null) =>
    python(['-c', CORREGIR], { cwd, entrada: [corrida, cambios, sigueA] }).salida;
  const saldo = { celda: 'Bancos!C12', valor: 8 };
  // Su fuente, que se pone sola en su renglón y en las listas del papel, no hay que explicarla.
  const deOtro = { ...saldo, fuente: { documento: 'www.banxico.org.mx' } };
  hacer('20', [deOtro, { celda: 'Bancos!A12', valor: '=Otra' }]);
  assert.match(avance('corregido').falla!, /no se pidió: Bancos!A12\./);
  assert.match(hacer('2', [saldo, { celda: 'Bancos!A12', valor: '=Otra' }]), /Bancos!C12: 8/);
  assert.match(avance('corregido').falla!, /no se pidió: Bancos!A12\./);
  const pasar = () =>
    avance('corregido', undefined, '--fuera', 'Así se llama la cuenta').dicho.papel;
  // Lo que no se corrigió porque esperaba una respuesta no se da por corregido.
  const falta = pasar();
  assert.deepEqual(
    [falta.estado, falta.corregir.map((una: { que: string }) => una.que), falta.corregir_desde],
    ['por_corregir', ['Lo que diga el encargado'], '2'],
  );
  avance('calificado', { resultado: 'cifra', corregir: corregir.slice(0, 1) });
  hacer('3', [saldo, { celda: 'Bancos!A12', valor: '=Otra' }]);
  const { corregido } = pasar();
  assert.deepEqual(
    corregido.celdas.map((c: Record<string, unknown>) => [
      c.celda,
      c.clase,
      c.antes,
      c.ahora,
      c.fuera,
    ]),
    [
      ['Bancos!A12', 'texto', 'Uno', '=Otra', true],
      ['Bancos!C12', 'cifra', '7', '8', undefined],
    ],
  );
  assert.deepEqual([corregido.total, corregido.pendientes], [2, ['P3']]);
  // Con lo que alguien pidió además de lo que halló su revisión.
  assert.deepEqual(
    corregido.correcciones.map((una: { que: string }) => una.que),
    ['El saldo del banco es 8', 'Di la fecha'],
  );

  // Si lo que esperaba su respuesta al final no se corrige, lo que sí se corrigió antes también se dice.
  hacer('4', []);
  avance('calificado', { resultado: 'cifra', corregir });
  hacer('5', [saldo]);
  pasar();
  hacer('6', [{ celda: 'Bancos!B12', valor: 11 }]);
  pasar();
  const quitar = ['--n', '2', '--razon', 'Así está bien'];
  avance('papel', undefined, '--estado=en_fila', '--corrida=6b');
  assert.match(avance('no_se_corrige', undefined, ...quitar).falla!, /quitar_papel/);
  // Se empezó a corregir, y le faltó algo: cuenta el que ya estaba.
  avance('papel', undefined, '--estado=espera', '--nota=Falta el contrato');
  const quedo = avance('no_se_corrige', undefined, ...quitar).dicho.papel;
  const junto = quedo.corregido;
  assert.deepEqual(
    [quedo.estado, quedo.corrida, junto.sin_cambios, junto.total, junto.quitadas.length],
    ['listo', '6', undefined, 2, 1],
  );
  assert.deepEqual(
    junto.celdas.map(({ celda }: { celda: string }) => celda),
    ['Bancos!C12', 'Bancos!B12'],
  );

  // Y si su corrección no pasó, lo que cambió entonces y lo que cambió al corregirla otra vez.
  hacer('7', [saldo]);
  avance('calificado', {
    resultado: 'cifra',
    corregir: [{ que: 'En libros son 11', celdas: 'Bancos!B12' }],
  });
  hacer('8', [{ celda: 'Bancos!B12', valor: 11 }]);
  const nota = 'La conclusión puede ser más corta.';
  const { papel } = avance('calificado', { resultado: 'salvedad', nota }).dicho;
  assert.deepEqual([papel.estado, papel.nota, papel.corregido.total], ['listo', nota, 2]);
  // En «Cómo trabaja cada papel» no se queda como si nadie las hubiera calificado.
  const dijo = (corrida: string) => {
    const ruta = join(cwd, '_control/corridas', corrida, 'calificacion.json');
    const { resultado, por } = JSON.parse(readFileSync(ruta, 'utf8'));
    return [resultado, por];
  };
  assert.deepEqual(['6', '8'].map(dijo), [
    ['limpio', 'programa'],
    ['salvedad', 'programa'],
  ]);
  // Lo que se corrigió dos veces antes de calificarlo se dice junto: a la persona no le había llegado lo primero.
  hacer('9', [saldo]);
  hacer('10', [{ celda: 'Bancos!B12', valor: 11 }], '9');
  assert.equal(pasar().corregido.total, 2);
  // Y el que se corrigió antes de que alguien lo viera se revisa todo.
  hacer('11', [saldo], '1');
  const nuevo = pasar();
  assert.deepEqual([nuevo.estado, nuevo.corregido], ['listo', undefined]);
  // Esa salvedad la lee quien lo aprueba, aunque después no se haya podido corregir otra cosa, ni una ni dos veces.
  const guion = `
import json, sys
from papeles.calificacion.corregido import como_estaba
suyo = json.load(sys.stdin)
for falta in ("Falta el acta", "Falta la póliza."):
    suyo = como_estaba({"de": "8", "estaba": suyo}, falta)
print(suyo["nota"])`;
  const { salida } = python(['-c', guion], { entrada: papel });
  assert.match(
    salida,
    /^Lo que se pidió .* como estaba\. Falta la póliza\.\nLa conclusión puede ser más corta\.\n$/,
  );
});

test('el papel que se escribe otra vez sin un ajuste que la empresa no ha aceptado no pasa limpio', () => {
  const cwd = carpetaPasajera();
  mkdirSync(join(cwd, '_control'));
  writeFileSync(join(cwd, '_control/alta.json'), '{"empresa":"Muestra","ejercicios":{"2026":{}}}');
  const guion = `
import os, sys
from pathlib import Path
from expediente import Falla, avance
from papeles.calificacion.corregido import calificar
from papeles.hechura import corridas, encargo, entregas
from papeles.hechura.escribir import escribir_papel
trabajo, de, cual = Path.cwd(), {"lugar": "Carta"}, ("2026", "500", "Bancos")
with avance.cambiar(trabajo, "2026") as del_ano:
    avance.agregar_rubro(del_ano, "500", "Efectivo")
    avance.agregar_papel(del_ano, "500", "Bancos")

def hacer(corrida, *ajustes, **estado):
    os.environ["VAREMO_CORRIDA"] = corrida
    corridas.anotar(trabajo, corrida, ejercicio="2026", rubro="500", papel="Bancos", **estado)
    suyos = [{"que": que, "cargo": cargo, "abono": "Almacén" if cargo == "Costo" else "Bancos", "importe": n, "utilidad": "baja", "cliente": cliente, "fuente": de}
             for que, cargo, n, cliente in ajustes]
    dicho = escribir_papel(trabajo, {"objetivo": "O", "procedimiento": ["P"], "conclusion": "C", "ajustes": suyos,
        "hojas": [{"nombre": "Bancos", "columnas": ["Cuenta", "Saldo"], "renglones": [{"celdas": ["Uno", 5], "fuente": de}]}],
        "revision": [{"titulo": "Qué se hizo", "texto": "Eso"}]})["texto"]
    nombres = entregas.terminados(trabajo, corrida)
    entregas.entregar(trabajo, corrida, nombres, "entregas")
    corridas.anotar(trabajo, corrida, entrega=[f"entregas/{uno}" for uno in nombres])
    avance.anotar_papel(trabajo, *cual, "por_calificar", corrida=corrida)
    return dicho

def pasa(**dicho):
    try:
        return calificar(trabajo, *cual, {"resultado": "limpio", **dicho})["estado"]
    except Falla as falla:
        return str(falla)

comision, cheque = ("Comisión", "Gastos", 580, "falta"), ("Cheque", "Proveedores", 9000, "no_acepta")
renta, aceptado = ("Renta", "Gastos", 700, "falta"), ("Interés", "Gastos", 40, "acepta")
assert "dejarían" not in hacer("1", comision, cheque, renta, aceptado)
assert pasa() == "listo"
# Quien lo hace desde el principio sabe lo que ya dijo el cliente de cada uno.
entrada = {"id": "2", "trabajo": str(trabajo), "ejercicio": "2026", "rubro": "500", "papel": "Bancos"}
assert "“Cheque”, 9,000.00 (No lo aceptó); " in encargo.escribir(entrada)
assert "Cheque" not in encargo.escribir({**entrada, "corrige": {"de": "1", "que": "La fecha"}})
# Uno dicho de otro modo y otro con otro importe siguen ahí; uno nuevo de 9,000, en otras cuentas, no es el cheque.
otros = ("La comisión de marzo", "Gastos", 580, "falta"), ("Renta", "Gastos", 750, "falta"), ("Merma", "Costo", 9000, "falta")
falta = "materialidad: “Cheque”, 9,000.00."
assert falta in hacer("2", *otros, la_de_antes="1")
assert falta in pasa(), pasa()
assert pasa(resultado="cifra", corregir=[{"que": "La conclusión"}]) == "por_corregir"
# Aunque en medio haya otra versión que no pasó.
assert falta in hacer("3", *otros, corrige={"de": "2", "que": "La conclusión"})
assert falta in pasa(), pasa()
assert pasa(resultado="salvedad", nota="El cheque sí se cobró.") == "listo"
assert "dejarían" not in hacer("4", *otros, corrige={"de": "3", "que": "La fecha"})
assert pasa() == "listo", pasa()
# El socio que decide si sale del alcance lo sabe.
from dudas.correcciones.anotar import avisar
saca = {"saca": True, "papel": "Bancos", "rubro": "500", "por_que": "Es de riesgo.", "fuente": "NIA 330", "origen": "fuera", "quien": "Ana"}
aviso = avisar(trabajo, "2026", saca)["aviso"]["texto"]
assert aviso.endswith("no ha aceptado: “La comisión de marzo”, 580.00; “Renta”, 750.00; “Merma”, 9,000.00."), aviso`;
  assert.equal(python(['-c', guion], { cwd }).salida, '');
});
