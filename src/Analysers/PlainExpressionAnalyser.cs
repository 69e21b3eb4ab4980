/*
 * Reports two habits as errors: an assignment inside an argument, parentheses or an if condition,
 * and a call on a delegate that a conditional expression has just chosen. Initialize registers one
 * callback for each, and both judge by syntax alone, without asking for types. CheckAssignment
 * lets the conditions of while and do loops pass, which IsInLoopCondition recognises by climbing
 * the tree.
 */
using System.Collections.Immutable;
using Microsoft.CodeAnalysis;
using Microsoft.CodeAnalysis.CSharp;
using Microsoft.CodeAnalysis.CSharp.Syntax;
using Microsoft.CodeAnalysis.Diagnostics;

namespace Analysers;

/// <summary>Refuses expressions that save a line but hide from a reader that something changes, or what is called.</summary>
[DiagnosticAnalyzer(LanguageNames.CSharp)]
public sealed class PlainExpressionAnalyser : DiagnosticAnalyzer
{
    private static readonly DiagnosticDescriptor HiddenAssignment = Rule(
        "PLAIN002",
        "An assignment stands on a line of its own",
        "Assign on a line of its own, not inside another expression"
    );

    private static readonly DiagnosticDescriptor ChosenCall = Rule(
        "PLAIN003",
        "A choice between calls is an if",
        "Write an if, not a call on a chosen delegate"
    );

    public override ImmutableArray<DiagnosticDescriptor> SupportedDiagnostics => ImmutableArray.Create(HiddenAssignment, ChosenCall);

    public override void Initialize(AnalysisContext context)
    {
        context.ConfigureGeneratedCodeAnalysis(GeneratedCodeAnalysisFlags.None);
        // Callbacks may run at the same time. They are static and share nothing but the readonly
        // descriptors; a new field that changes would break this.
        context.EnableConcurrentExecution();
        // The parentheses of an if belong to the statement and are no ParenthesizedExpression, so
        // <c>if (ok = Check())</c> needs a kind of its own.
        context.RegisterSyntaxNodeAction(CheckAssignment, SyntaxKind.Argument, SyntaxKind.ParenthesizedExpression, SyntaxKind.IfStatement);
        context.RegisterSyntaxNodeAction(CheckCall, SyntaxKind.InvocationExpression, SyntaxKind.ConditionalAccessExpression);
    }

    private static DiagnosticDescriptor Rule(string id, string title, string message) =>
        new(id, title, message, "Plainness", DiagnosticSeverity.Error, isEnabledByDefault: true);

    /// <summary>A loop's condition may read and keep the next value: <c>while ((line = Read()) is not null)</c>.</summary>
    private static void CheckAssignment(SyntaxNodeAnalysisContext context)
    {
        var inner = context.Node switch
        {
            ArgumentSyntax argument => argument.Expression,
            IfStatementSyntax choice => choice.Condition,
            _ => ((ParenthesizedExpressionSyntax)context.Node).Expression,
        };
        // In <c>F((a = 1))</c> the argument holds parentheses, not an assignment, so the inner
        // node alone reports it and there is one error, not two.
        if (inner is AssignmentExpressionSyntax && !IsInLoopCondition(context.Node))
            context.ReportDiagnostic(Diagnostic.Create(HiddenAssignment, inner.GetLocation()));
    }

    private static bool IsInLoopCondition(SyntaxNode node)
    {
        // From <c>(line = Read())</c> this climbs over <c>is not null</c> to the while. An
        // argument list is no expression and ends the climb, so <c>while (F(a = 1))</c> is still
        // reported.
        while (node.Parent is ExpressionSyntax outer)
            node = outer;
        return node.Parent is WhileStatementSyntax or DoStatementSyntax;
    }

    private static void CheckCall(SyntaxNodeAnalysisContext context)
    {
        // Matches <c>(ok ? a : b)(x)</c> and <c>(ok ? a : b)?.Invoke(x)</c>. The second also
        // contains the call <c>.Invoke(x)</c>, whose expression is no parenthesis, so it is not
        // reported twice.
        var called = context.Node switch
        {
            InvocationExpressionSyntax call => call.Expression,
            ConditionalAccessExpressionSyntax
            {
                WhenNotNull: InvocationExpressionSyntax { Expression: MemberBindingExpressionSyntax { Name.Identifier.Text: "Invoke" } }
            } call => call.Expression,
            _ => null,
        };
        // Without the parentheses, <c>ok ? a : b(x)</c> would call b alone, which is a different
        // thing and is let through.
        if (called is ParenthesizedExpressionSyntax { Expression: ConditionalExpressionSyntax })
            context.ReportDiagnostic(Diagnostic.Create(ChosenCall, called.GetLocation()));
    }
}
