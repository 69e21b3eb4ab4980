/*
 * Tests that CodeStamp changes with the code a generator reaches and stays the same when other
 * code in the assembly changes. StampOf emits three classes into memory, where Maker calls Helper
 * and nobody calls Unused, then loads the result and takes the stamp of Maker.
 */
using System.Reflection;
using System.Reflection.Emit;

namespace Tesmira.Content;

public sealed class CodeStampTests
{
    [Fact]
    public void A_stamp_follows_the_code_that_is_reached_and_no_other()
    {
        var stamp = StampOf(called: "hat", unused: "cap");
        Assert.NotEqual(stamp, StampOf(called: "hood", unused: "cap"));
        Assert.Equal(stamp, StampOf(called: "hat", unused: "a much longer cap"));
    }

    /// <summary>Compiles a generator that calls one of two classes, each of which gives a text.</summary>
    private static string StampOf(string called, string unused)
    {
        var assembly = new PersistedAssemblyBuilder(new AssemblyName("Hats"), typeof(object).Assembly);
        var module = assembly.DefineDynamicModule("Hats");
        // Being defined first, it shifts the string tokens of the code behind it when its text
        // grows, which must not show in the stamp.
        Define("Unused", code => code.Emit(OpCodes.Ldstr, unused));
        var helper = Define("Helper", code => code.Emit(OpCodes.Ldstr, called));
        Define("Maker", code => code.Emit(OpCodes.Call, helper));
        var file = new MemoryStream();
        assembly.Save(file);
        return new CodeStamp().Of(Assembly.Load(file.ToArray()).GetType("Maker")!, draws: false);

        MethodInfo Define(string name, Action<ILGenerator> body)
        {
            var type = module.DefineType(name, TypeAttributes.Public);
            var method = type.DefineMethod("Text", MethodAttributes.Public | MethodAttributes.Static, typeof(string), []);
            body(method.GetILGenerator());
            method.GetILGenerator().Emit(OpCodes.Ret);
            // A type has to be created before the assembly is saved.
            type.CreateType();
            return method;
        }
    }
}
