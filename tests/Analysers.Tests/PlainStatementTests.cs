/*
 * Tests two rules on statements put into the same class: PlainAssignmentAnalyser with its fix,
 * which splits a tuple assignment, and PlainExpressionAnalyser, which reports changes and chosen
 * call targets inside an expression. The first test builds a workspace, since a fix works on a
 * document; the second needs only Rules.FindAsync.
 */
using Analysers;
using Microsoft.CodeAnalysis;
using Microsoft.CodeAnalysis.CodeActions;
using Microsoft.CodeAnalysis.CodeFixes;
using Microsoft.CodeAnalysis.CSharp;
using Microsoft.CodeAnalysis.Diagnostics;
using Microsoft.CodeAnalysis.Text;

public class PlainStatementTests
{
    private const string Code = """
        public class Room
        {
            private int _a, _b;
            private int[] _all = [];
            private int Next(int x) => x;
            private void Say() { }
            private void Test(bool isOn, System.Action say, string? line)
            {
                STATEMENT
            }
        }
        """;

    /// <summary>
    /// The order of the lines matters where a value reads a target. In (_a, _b) = (3, _a) the tuple
    /// gives _b the old _a, so _b = _a must come first, or _b would become 3. A swap has no such
    /// order and must go unreported.
    /// </summary>
    [Theory]
    [InlineData("(_a, _b) = (1, 2);", "_a = 1;_b = 2;")]
    [InlineData("var (x, y) = (1, _a); Next(x + y);", "var x = 1;var y = _a; Next(x + y);")]
    [InlineData("if (isOn) (_a, _b) = (1, 2);", "if (isOn) {_a = 1;_b = 2;}")]
    [InlineData("(_a, _b) = (_a + 1, _b - 2);", "_a++;_b -= 2;")]
    [InlineData("(_a, _b) = (3, _a);", "_b = _a;_a = 3;")]
    [InlineData("(_a, _b) = (_b, _a);", null)]
    [InlineData("(_all[0], _all[1]) = (_all[1], _all[0]);", null)]
    public async Task A_tuple_assignment_becomes_lines_unless_it_swaps(string statement, string? lines)
    {
        var document = new AdhocWorkspace()
            .AddProject("House", LanguageNames.CSharp)
            .WithCompilationOptions(new CSharpCompilationOptions(OutputKind.DynamicallyLinkedLibrary))
            .AddMetadataReferences(Rules.References)
            .AddDocument("Room.cs", SourceText.From(Code.Replace("STATEMENT", statement)));
        var compilation = await document.Project.GetCompilationAsync(TestContext.Current.CancellationToken);
        var found = await compilation!
            .WithAnalyzers([new PlainAssignmentAnalyser()])
            .GetAnalyzerDiagnosticsAsync(TestContext.Current.CancellationToken);
        // A null stands for no finding, and then there is no fix to ask for.
        if (lines is null)
        {
            Assert.Empty(found);
            return;
        }
        CodeAction? action = null;
        // Single fails unless there is exactly one finding. The callback keeps the action that the
        // fix offers.
        var context = new CodeFixContext(document, Assert.Single(found), (offered, _) => action = offered, default);
        await new PlainAssignmentFix().RegisterCodeFixesAsync(context);
        // The workspace itself stays unchanged; the new text is read from the solution that the
        // operation carries.
        var changes = await action!.GetOperationsAsync(TestContext.Current.CancellationToken);
        var fixedDocument = changes.OfType<ApplyChangesOperation>().Single().ChangedSolution.GetDocument(document.Id)!;
        var text = (await fixedDocument.GetTextAsync(TestContext.Current.CancellationToken)).ToString();
        // Without spaces on either side, the layout of the fix plays no part.
        Assert.Contains(WithoutSpaces(lines), WithoutSpaces(text));
    }

    /// <summary>
    /// The same kind of assignment is refused in the condition of an if and allowed in that of a
    /// while.
    /// </summary>
    [Theory]
    [InlineData("Next(_a = 1);", "PLAIN002")]
    [InlineData("if ((_a = Next(1)) > 0) Say();", "PLAIN002")]
    [InlineData("if (isOn = _a > 0) Say();", "PLAIN002")]
    [InlineData("(isOn ? say : Say)();", "PLAIN003")]
    [InlineData("(isOn ? null : say)?.Invoke();", "PLAIN003")]
    [InlineData("while ((_a = Next(_a)) > 0) Say();", null)]
    [InlineData("_a = _b = 0;", null)]
    public async Task An_expression_hides_neither_a_change_nor_what_it_calls(string statement, string? fault) =>
        Assert.Equal(
            fault is null ? [] : [fault],
            await Rules.FindAsync(new PlainExpressionAnalyser(), "House", ("Room.cs", Code.Replace("STATEMENT", statement)))
        );

    private static string WithoutSpaces(string text) => string.Concat(text.Where(static letter => !char.IsWhiteSpace(letter)));
}
