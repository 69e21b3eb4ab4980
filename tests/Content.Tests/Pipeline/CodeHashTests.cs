/*
 * Tests that CodeHash depends on the code a generator calls, directly or through others, and
 * ignores the rest of its assembly. HashOf emits a tiny assembly in memory, loads it and hashes
 * its Maker class, so that two versions of the same code can be compared within one test.
 */
using System.Reflection;
using System.Reflection.Emit;

namespace Tesmira.Content;

public sealed class CodeHashTests
{
    [Fact]
    public void The_hash_changes_only_with_code_that_the_generator_reaches()
    {
        var hash = HashOf(called: "hat", unused: "cap");
        Assert.NotEqual(hash, HashOf(called: "hood", unused: "cap"));
        Assert.Equal(hash, HashOf(called: "hat", unused: "a much longer cap"));
    }

    /// <summary>Compiles a generator that calls one of two classes, each of which returns a text.</summary>
    private static string HashOf(string called, string unused)
    {
        var assembly = new PersistedAssemblyBuilder(new AssemblyName("Hats"), typeof(object).Assembly);
        var module = assembly.DefineDynamicModule("Hats");
        // Comes first, so that a longer text here moves the later ones within the assembly. A hash
        // of raw string tokens would then change too.
        Define("Unused", code => code.Emit(OpCodes.Ldstr, unused));
        var helper = Define("Helper", code => code.Emit(OpCodes.Ldstr, called));
        Define("Maker", code => code.Emit(OpCodes.Call, helper));
        var file = new MemoryStream();
        assembly.Save(file);
        return new CodeHash().Of(Assembly.Load(file.ToArray()).GetType("Maker")!, draws: false);

        MethodInfo Define(string name, Action<ILGenerator> body)
        {
            var type = module.DefineType(name, TypeAttributes.Public);
            var method = type.DefineMethod("Text", MethodAttributes.Public | MethodAttributes.Static, typeof(string), []);
            body(method.GetILGenerator());
            // GetILGenerator returns the same generator again, so this follows what body has
            // emitted.
            method.GetILGenerator().Emit(OpCodes.Ret);
            type.CreateType();
            return method;
        }
    }
}
