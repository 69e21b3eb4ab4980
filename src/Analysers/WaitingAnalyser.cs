/*
 * Reports calls whose APIResponse nobody reads, and uses of AwaitOperation's Drop and Sequential.
 * CheckStatement first narrows statements down by their syntax and asks the semantic model for
 * types only when the shape fits. CheckOperation goes by the written names alone. The two
 * callbacks share no state that changes, so they can run concurrently.
 */
using System.Collections.Immutable;
using Microsoft.CodeAnalysis;
using Microsoft.CodeAnalysis.CSharp;
using Microsoft.CodeAnalysis.CSharp.Syntax;
using Microsoft.CodeAnalysis.Diagnostics;

namespace Analysers;

/// <summary>
/// Calls may fail, and work may never end. So code must look at each response, and no stream may wait for work by itself: an <c>AsyncLock</c> is
/// released however the work ends, and at the latest with its token.
/// </summary>
[DiagnosticAnalyzer(LanguageNames.CSharp)]
public sealed class WaitingAnalyser : DiagnosticAnalyzer
{
    private static readonly DiagnosticDescriptor Unread = new(
        "WAIT001",
        "Somebody looks at each answer",
        "Nobody learns whether this call has failed. Look at its answer, or hand it to the ErrorHandler.",
        "Waiting",
        DiagnosticSeverity.Error,
        isEnabledByDefault: true
    );

    private static readonly DiagnosticDescriptor Endless = new(
        "WAIT002",
        "No stream waits for work",
        "After work that never ends this stream is dead. Use an AsyncLock.",
        "Waiting",
        DiagnosticSeverity.Error,
        isEnabledByDefault: true
    );

    public override ImmutableArray<DiagnosticDescriptor> SupportedDiagnostics => ImmutableArray.Create(Unread, Endless);

    public override void Initialize(AnalysisContext context)
    {
        context.ConfigureGeneratedCodeAnalysis(GeneratedCodeAnalysisFlags.None);
        context.EnableConcurrentExecution();
        context.RegisterSyntaxNodeAction(CheckStatement, SyntaxKind.ExpressionStatement);
        context.RegisterSyntaxNodeAction(CheckOperation, SyntaxKind.SimpleMemberAccessExpression);
    }

    private static void CheckStatement(SyntaxNodeAnalysisContext context)
    {
        // These are the two forms that throw the answer away: <c>await Call();</c> and
        // <c>Call().Forget();</c>. In <c>var answer = await Call();</c> the await is not the whole
        // statement, so it is not matched.
        var call = ((ExpressionStatementSyntax)context.Node).Expression switch
        {
            AwaitExpressionSyntax waiting => waiting.Expression,
            InvocationExpressionSyntax { Expression: MemberAccessExpressionSyntax { Name.Identifier.Text: "Forget" } forgotten } =>
                forgotten.Expression,
            _ => null,
        };
        // The type is that of the call before it is awaited, for example
        // <c>Task&lt;APIResponse&gt;</c> with its one type argument. A plain Task has none and
        // passes.
        if (call == null || context.SemanticModel.GetTypeInfo(call).Type is not INamedTypeSymbol { TypeArguments: { Length: 1 } results })
            return;
        // The response type is compared by its simple name, so renaming it would silently end this
        // check. If the called symbol cannot be resolved, it does not count as reporting failures
        // and the error is raised.
        if (results[0].Name == "APIResponse" && !ReportsFailures(context.SemanticModel.GetSymbolInfo(call).Symbol))
            context.ReportDiagnostic(Diagnostic.Create(Unread, context.Node.GetLocation()));
    }

    /// <summary>These two show or log each failure.</summary>
    private static bool ReportsFailures(ISymbol? called) => called?.ContainingType.Name is "NetworkUtil" or "LatestStateSaver";

    private static void CheckOperation(SyntaxNodeAnalysisContext context)
    {
        var access = (MemberAccessExpressionSyntax)context.Node;
        // The access itself is enough, called or merely passed on as a value, because the node is
        // a member access and not an invocation.
        if (access is { Expression: IdentifierNameSyntax { Identifier.Text: "AwaitOperation" }, Name.Identifier.Text: "Drop" or "Sequential" })
            context.ReportDiagnostic(Diagnostic.Create(Endless, access.GetLocation()));
    }
}
